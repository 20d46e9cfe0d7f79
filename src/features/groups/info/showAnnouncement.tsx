/*
 * Shows a group's latest announcement in a dialog, either unasked or because the person tapped the
 * bar. Unasked it appears when it is newer than the stored show time and was written by somebody
 * else; a tap skips both checks. Closing the dialog updates the read state, which in turn hides
 * the bar.
 */
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { lookupMessage } from '#l10n';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { hasUnreadAnnouncement, markAnnouncementRead } from './announcements';

/** Shows what has been announced in a group since the person last read it there, or what they want to read again. */
export async function showAnnouncement({ groupId, announcements: [latest] }: GroupInfo, isWanted = false): Promise<void> {
  if (!latest?.text || (latest.editorId === currentUserId.peek() && !isWanted)) return;
  const shown = await openBox<number>('ChatGroupAnnouncement');
  // The show times share a box with the read times, and the different prefix keeps them apart. The
  // user id separates accounts on one device.
  const key = `announcement_show_time${currentUserId.peek()}_${groupId}`;
  if (!isWanted && Number(latest.updateAt) <= (shown.get(key) ?? 0)) return;
  const isRead = await showTwoButtonDialog({
    title: lookupMessage('chat_group_announcement'),
    message: (
      <p dir="auto" class="whitespace-pre-wrap">
        {latest.text}
      </p>
    ),
    confirmLabel: lookupMessage('group_announcement_confirm'),
    single: true,
  });
  // A dialog that came unasked and wasn't confirmed notes nothing, so it can appear again. One
  // opened by a tap counts as read in any case, but its show time is stored only on confirmation.
  if (isRead || isWanted) markAnnouncementRead(groupId);
  if (isRead) await shown.set(key, Number(latest.updateAt));
}

/** Something new was announced while the person is in the group. */
export function AnnouncementBar({ info }: { info: GroupInfo }) {
  // The check reads signals while rendering, so the bar goes away as soon as the announcement is
  // marked as read.
  if (!info.announcements[0]?.text || !hasUnreadAnnouncement(info.groupId)) return null;
  return (
    <button
      type="button"
      class="pressable absolute inset-x-0 top-2 z-10 mx-auto flex min-h-8 w-fit items-center gap-1 rounded-full bg-surface px-3 text-xs shadow-float"
      onClick={() => void showAnnouncement(info, true)}
    >
      <Picture name="assets/group/ic_16_announcement.webp" class="size-4" />
      {lookupMessage('group_announcement')}
      <Picture name="assets/group/ic_special_arrow_green.webp" class="size-3.5" />
    </button>
  );
}
