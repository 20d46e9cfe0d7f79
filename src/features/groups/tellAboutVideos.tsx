/*
 * Shows a one-time guide dialog to members of a group that still exists. The conditions are
 * checked first, then the single turn is taken, and only then is the dialog built; its button
 * closes it.
 */
import { type HowOften, takeTurn } from '#core/store/howOften';
import { lookupMessage } from '#l10n';
import { type GroupInfo, GroupStatus } from '#proto/group/group_info_pb';
import { MarkupView } from '#ui/markup/MarkupView';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/**
 * One showing in all, counted under this key and not per group: whoever saw it in one group isn't
 * told in another.
 */
const once: HowOften = { key: 'im_group_share_link_guide_dialog', inAll: 1 };

/** Tells once that videos from elsewhere show up in a group when somebody writes where they are. */
export async function tellAboutVideos({ isInGroup, groupStatus }: GroupInfo): Promise<void> {
  // The turn has to be asked for last. `||` stops at the first condition that holds, so opening a
  // deleted group, or one the person isn't in, doesn't use up the only showing.
  if (!isInGroup || groupStatus === GroupStatus.GROUP_STATUS_DELETED || !takeTurn(once)) return;
  const title = lookupMessage('im_group_share_link_title');
  await showAppDialog(
    (dialog) => (
      <div class="relative isolate mx-10 flex w-75 max-w-[calc(100cqw-80px)] flex-col gap-3 overflow-hidden rounded-sheet bg-surface px-6 pt-8 pb-6 text-center text-xs">
        <Picture name="assets/group/img_group_share_link_dialog_bg.webp" fit="cover" class="absolute inset-0 -z-10 size-full opacity-15" />
        <h2 class="font-semibold text-base">{title}</h2>
        <MarkupView html={lookupMessage('im_group_share_link_content_1')} class="[&_div]:inline! [&_img]:inline!" />
        <Picture name="assets/group/im_group_share_link_bg_1.webp" fit="cover" class="h-24 w-full rounded-card-small" />
        <p>{lookupMessage('im_group_share_link_content_2')}</p>
        <CapsuleButton look="dark" wide onPress={() => dialog.close()}>
          {lookupMessage('ok')}
        </CapsuleButton>
      </div>
    ),
    { name: 'GroupShareLinkGuideDialog', label: title },
  );
}
