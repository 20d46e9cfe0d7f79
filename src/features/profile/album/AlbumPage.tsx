/*
 * Shows the signed-in person's photos for editing and saves them as a whole. The page creates one
 * album, has it loaded through `Fetched`, and passes it to the tiles, which change it in place.
 * The save button and the check on leaving both follow the album's `hasChanges` and `isSaving`.
 */
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { Fetched } from '#ui/lists/Fetched';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { AlbumTiles } from './AlbumTiles';
import { createAlbum } from './album';
import { saveAlbum, settleAlbum } from './saveAlbum';
import { showPhotoTips } from './showPhotoTips';

/** Lets people choose the photos at the top of their profile. */
export default function AlbumPage({ page }: PageProps<'myPhoto'>) {
  // Made once for the life of the page; a new album at a later render would lose the unsaved
  // changes.
  const album = useMemo(() => createAlbum(), []);
  // Leaving is free if nothing has changed or a save is already running. Otherwise the answer must
  // be given at once, so it is no for now, and the page closes itself later if `settleAlbum`
  // resolves to true. `peek` is used because this runs outside rendering.
  page.mayLeave = () => {
    if (!album.hasChanges.peek() || album.isSaving.peek()) return true;
    void settleAlbum(album).then((settled) => settled && page.close());
    return false;
  };
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('my_photo_new_title')}
        actions={
          <TopBarAction disabled={!album.hasChanges.value || album.isSaving.value} onPress={() => saveAlbum(album)}>
            {lookupMessage('my_save')}
          </TopBarAction>
        }
      />
      <div class="min-h-0 flex-1 overflow-y-auto px-4 pb-4">
        <div class="flex items-center gap-2 pb-3 text-ink-quiet text-xs">
          <p>{lookupMessage('my_photo_titile_tips')}</p>
          <CompactIconButton label={lookupMessage('decorate_card_guide_alert_photo_title')} onPress={() => void showPhotoTips()}>
            <Picture name="assets/my/question.webp" class="size-4" />
          </CompactIconButton>
        </div>
        <Fetched fetch={album.load}>{() => <AlbumTiles album={album} />}</Fetched>
      </div>
    </div>
  );
}
