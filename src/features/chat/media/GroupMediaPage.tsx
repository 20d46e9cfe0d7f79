/*
 * Shows a group's pictures as a grid of three columns under a heading for each month.
 * createGroupPhotos supplies the sections, PullRefreshList draws them, and a tap hands the same
 * photo source to openPictures, together with the tapped photo and its button. Each tile looks
 * after its own failed loading.
 */
import { useRef, useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { StatePlaceholder } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import type { ChatMessage } from '../store/message';
import { refreshAddresses } from './freshAddresses';
import { createGroupPhotos } from './groupPhotos';
import { openPictures } from './openPictures';

/** All pictures of a group's conversation. */
export default function GroupMediaPage({ parameters, scope }: PageProps<'chat_group_media_record'>) {
  // The initializer runs only on the first render, so the source and what it has loaded survive
  // later ones. For the same reason a groupId that changes while the page stays mounted isn't
  // picked up.
  const [photos] = useState(() => createGroupPhotos(parameters.groupId ?? 0n, scope));
  const nothing = (
    <StatePlaceholder class="pt-40" picture="assets/im/ic_im_media_record_empty.webp" title={lookupMessage('tip_no_message_record')} />
  );
  return (
    <div class="flex size-full flex-col bg-fill [--top-bar-ground:transparent]">
      <ThemedTopBar title={lookupMessage('tag_group_media')} />
      <h2 class="px-4 pt-2 pb-3 font-bold text-lg">{lookupMessage('word_photo')}</h2>
      <PullRefreshList list={photos.byMonth} empty={nothing} class="min-h-0 flex-1">
        {(section) => (
          <section>
            <h3 class="px-4 py-1 text-ink-quiet text-xs">{section.month}</h3>
            <div class="grid grid-cols-3 gap-1 p-1">
              {section.photos.map((photo) => (
                <button
                  key={photo.key}
                  type="button"
                  aria-label={lookupMessage('im_chat_list_image')}
                  class="pressable flex aspect-square overflow-hidden bg-surface"
                  onClick={({ currentTarget }) => void openPictures(photos, photo, currentTarget)}
                >
                  <Photo message={photo} />
                </button>
              ))}
            </div>
          </section>
        )}
      </PullRefreshList>
    </div>
  );
}

/** One picture of the grid. An address that is too old is renewed once. */
function Photo({ message }: { message: ChatMessage }) {
  // A ref outlives redraws of the tile, and setting it causes none.
  const isRenewed = useRef(false);
  const { content } = message.payload;
  if (content.case !== 'imageMessage') return null;
  // The first address that isn't empty is taken, with the thumbnail preferred for the small tile.
  const { thumbnailUrl, bigImageUrl, originalImageUrl } = content.value;
  return (
    <NetworkImageView
      address={thumbnailUrl || bigImageUrl || originalImageUrl}
      class="size-full"
      failed={<Picture name="assets/im/img_default_photoLoadfailed.webp" class="size-8 text-ink-faint" />}
      onState={(state) => {
        if (state !== 'failed' || isRenewed.current) return;
        // Set before the request starts, so a second failure, during the renewal or after it, asks
        // for nothing more. Without this, a picture that can't be loaded at all would request
        // addresses again after each failure.
        isRenewed.current = true;
        void refreshAddresses(message);
      }}
    />
  );
}
