/*
 * Offers to turn off a group's notifications when it has reached its threshold of members and they
 * are still on by default. The answer is kept per account and group.
 */
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { lookupMessage } from '#l10n';
import { GroupNotificationSetting } from '#proto/group/enums_pb';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { showTwoButtonDialog } from '#ui/overlay';
import { setNotification } from '../groups';

/** In a large group, asks once whether the person wants to hear of every message. */
export async function offerSilence(info: GroupInfo): Promise<void> {
  const { groupId, isInGroup, notificationSetting, remindThreshold, memberNumber } = info;
  // A threshold of 0 means that no group counts as large; with 200, the question comes from the
  // 200th member on.
  const isLarge = remindThreshold > 0 && memberNumber >= remindThreshold;
  if (!isInGroup || !isLarge || notificationSetting !== GroupNotificationSetting.NOTIFICATION_DEFAULT_ON) return;
  const asked = await openBox<boolean>('ChatGroupMemberCountAlert');
  const key = `7show_member_alert_${currentUserId.peek()}_${groupId}`;
  if (asked.get(key)) return;
  // Noted before the dialog opens, so dismissing it also counts as asked.
  void asked.set(key, true);
  await showTwoButtonDialog({
    message: lookupMessage('group_chat_turn_off_notification_4_member'),
    onConfirm: () => setNotification(info, false),
  });
}
