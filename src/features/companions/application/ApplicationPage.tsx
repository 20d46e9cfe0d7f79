/*
 * Gathers avatar, photos and phone number, and sends the application. Changed photos wait in the
 * album until they are saved, on submitting or through settleAlbum on leaving, while the phone
 * number is stored as soon as its sheet is confirmed. The status, refreshed at the start and by
 * pushes, decides whether the footer is there and whether its button works.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { AlbumTiles } from '#features/profile/album/AlbumTiles';
import { createAlbum } from '#features/profile/album/album';
import { settleAlbum } from '#features/profile/album/saveAlbum';
import { showPhotoTips } from '#features/profile/album/showPhotoTips';
import { editPicture } from '#features/profile/edit/editPicture';
import { lookupMessage } from '#l10n';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { Fetched } from '#ui/lists/Fetched';
import { SettingRow } from '#ui/lists/rows';
import { runWithLoading, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { CompanionRules } from '../CompanionRules';
import { editPhone, phoneOfCentre } from './phone';
import { createCompanionStatus, isHired, isUnderReview } from './status';

const box = 'overflow-hidden rounded-card bg-surface';
/**
 * Marks the two things that isComplete asks for: photos and phone.
 */
const needed = <span class="text-danger"> *</span>;

/** Where somebody who wants to be hired shows who they are, and sends their application. */
export default function ApplicationPage({ page, scope }: PageProps<'ladderPlayers/center/photo'>) {
  // Made once per mount, since a new album at each render would lose the changes not saved yet.
  const album = useMemo(() => createAlbum(), []);
  // Creating the status also subscribes to pushes in the page's scope, so it must happen once and
  // not at each render.
  const { status, refresh } = useMemo(() => createCompanionStatus(scope), []);
  const phone = useSignal('');
  // Nobody has to catch anything here, as refresh keeps its own errors. Until a status arrives the
  // footer is missing, so nothing can be sent without knowing it.
  useEffect(() => void refresh(), []);
  async function load() {
    // Both are asked for at the same time. The phone is set only when the album has loaded too; if
    // either fails, the signal keeps its former value and the load is rejected.
    const [kept] = await Promise.all([phoneOfCentre(), album.load()]);
    phone.value = kept;
  }
  // A status that isn't known yet doesn't count as waiting, so the avatar can be changed
  // meanwhile.
  const isWaiting = status.value !== undefined && isUnderReview(status.value);
  // One picture and a number are enough. The avatar isn't part of this check.
  const isComplete = phone.value !== '' && album.pictures.value.length > 0;

  async function submit() {
    const sure = await showTwoButtonDialog({
      title: lookupMessage('ladder_confirm_title'),
      message: lookupMessage('ladder_confirm_content'),
    });
    if (!sure) return;
    try {
      await runWithLoading(async () => {
        // Saving has to come first, so that the application is made with the new pictures; if it
        // fails, no application is sent. If only the second call fails, the pictures are saved
        // already, the page stays open and the person can submit again.
        await album.save();
        await unaryCall(GameAccompany.method.applyCompanion, {});
      });
      page.close();
    } catch (error) {
      showRequestError(error);
    }
  }
  // The answer has to be given at once, but settling the album takes time. So with unsaved changes
  // the page is held back first, and closed from here when settleAlbum reports that the matter is
  // settled; otherwise it stays open. Without changes it may be left directly.
  page.mayLeave = () => {
    if (!album.hasChanges.peek()) return true;
    void settleAlbum(album).then((settled) => settled && page.close());
    return false;
  };

  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={lookupMessage('ladder_players_center_photo_edit_title')} actions={<CompanionRules />} />
      <div class="min-h-0 flex-1 overflow-y-auto px-4 py-2.5">
        <Fetched fetch={load}>
          {() => (
            <div class="flex flex-col gap-4">
              <div class="flex items-center gap-4">
                <Picture name="assets/ladder_players/ladder_tips_image.webp" class="h-20 w-32 shrink-0 rounded-card-small" />
                <p class="font-semibold text-danger text-sm">{lookupMessage('ladder_players_center_photo_edit_tips')}</p>
              </div>
              <div class={box}>
                <SettingRow
                  title={lookupMessage('my_avatar')}
                  value={<AvatarImage uid={currentUserId.value} size={40} />}
                  disabled={isWaiting}
                  onTap={editPicture}
                />
              </div>
              <section class={`flex flex-col gap-2 p-4 ${box}`}>
                <div class="flex items-center gap-2">
                  <h2 class="font-bold text-sm">
                    {lookupMessage('decorate_card_section_title_photo')}
                    {needed}
                  </h2>
                  <CompactIconButton
                    label={lookupMessage('decorate_card_guide_alert_photo_title')}
                    class="size-5"
                    onPress={() => void showPhotoTips()}
                  >
                    <Picture name="assets/my/question.webp" class="size-4 text-ink-faint" />
                  </CompactIconButton>
                </div>
                <p class="text-ink-quiet text-xs">{lookupMessage('decorate_card_section_desc_photo')}</p>
                <AlbumTiles album={album} />
              </section>
              <div class={box}>
                <SettingRow
                  title={[lookupMessage('ladder_center_phone_title'), needed]}
                  value={phone.value ? <span dir="ltr">{phone.value}</span> : lookupMessage('flash_order_tile_remark_fill_text')}
                  onTap={async () => {
                    // The result can be taken over without a check: editPhone gives back the
                    // former number when the sheet is dismissed or storing fails. A new number is
                    // at the service by then, so it doesn't depend on the submit button.
                    phone.value = await editPhone(phone.peek());
                  }}
                />
              </div>
              <p class="text-ink-quiet text-xs">{status.value?.rejectedReason || lookupMessage('ladder_center_phone_tips')}</p>
            </div>
          )}
        </Fetched>
      </div>
      {status.value && !isHired(status.value) && (
        <footer class="bg-surface px-6 pt-3 pb-[max(20px,env(safe-area-inset-bottom))]">
          <CapsuleButton wide look="dark" disabled={isWaiting || !isComplete} onPress={submit}>
            {lookupMessage(isWaiting ? 'ladder_review_btn' : 'my_submit')}
          </CapsuleButton>
        </footer>
      )}
    </div>
  );
}
