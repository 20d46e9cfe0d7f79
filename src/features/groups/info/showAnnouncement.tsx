import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { lookupMessage } from '#l10n';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { showTwoButtonDialog } from '#ui/overlay';

/** Shows what has been announced in a group since the person last read it there. */
export async function showAnnouncement({ groupId, announcements: [latest] }: GroupInfo): Promise<void> {
  if (!latest?.text || latest.editorId === currentUserId.peek()) return;
  const shown = await openBox<number>('ChatGroupAnnouncement');
  const key = `announcement_show_time${currentUserId.peek()}_${groupId}`;
  if (Number(latest.updateAt) <= (shown.get(key) ?? 0)) return;
  const isRead = await showTwoButtonDialog({
    title: lookupMessage('chat_group_announcement'),
    message: <p class="whitespace-pre-wrap">{latest.text}</p>,
    confirmLabel: lookupMessage('group_announcement_confirm'),
    single: true,
  });
  if (isRead) await shown.set(key, Number(latest.updateAt));
}
