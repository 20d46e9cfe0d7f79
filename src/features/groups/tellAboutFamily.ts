import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { lookupMessage } from '#l10n';
import { JoinStatus } from '#proto/group/enums_pb';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { showTwoButtonDialog } from '#ui/overlay';

/** Tells who comes into a family, or asks to, that they can be in one alone. Who is in it hears it once. */
export async function tellAboutFamily({ groupId, name, isFamily, isInGroup }: GroupInfo, status = JoinStatus.JOIN_PASS): Promise<void> {
  if (!isFamily) return;
  const told = await openBox<boolean>('ChatGroupFamilyFirstJoinAlert');
  const key = `first_join_family_alert${currentUserId.peek()}_${groupId}`;
  const hasJoined = status === JoinStatus.JOIN_PASS;
  if (hasJoined ? !isInGroup || told.get(key) : status !== JoinStatus.JOIN_VALIDATION) return;
  await showTwoButtonDialog({
    message: hasJoined
      ? lookupMessage('group_join_family_tips_content', { familyName: name })
      : lookupMessage('group_join_family_tips_validation_content'),
    confirmLabel: lookupMessage('group_join_family_tips_confirm'),
    single: true,
  });
  if (hasJoined) await told.set(key, true);
}
