import type { GroupSystemMessageGroupMessageType } from '#proto/messenger/notices_pb';
import { group, sendMessage, user } from '#server/chat/messages';
import { userInfoOf } from '#server/profile/people';
import type { Service } from '#server/service';

/** What is told in a group, by the key under which the app has it in the reader's language. */
const notices = {
  group_notice_created: '{name} created the group',
  group_notice_joined: '{name} joined the group',
  group_notice_disbanded: '{name} disbanded the group',
  group_notice_left: '{name} left the group',
  group_notice_removed: '{name} was removed from the group',
  group_notice_removed_you: 'You were removed from the group',
  group_notice_muted_all: 'Only administrators can write now',
  group_notice_unmuted_all: 'Everybody can write again',
  group_notice_muted: 'You have been muted',
  group_notice_unmuted: 'You can write again',
  group_notice_administrator: '{name} is now an administrator',
  group_notice_no_administrator: '{name} is no longer an administrator',
};

interface GroupNote {
  type: GroupSystemMessageGroupMessageType;
  /** Who did it */
  operator: bigint;
  /** To whom, when it is about somebody else */
  target?: bigint;
  text: keyof typeof notices;
  /** What the target reads in its place */
  targetText?: keyof typeof notices;
  /** Who is not in the group any more, and still has to hear of it */
  gone?: readonly bigint[];
}

/** Writes a line about what happened between the group's messages. */
export function noteInGroup(service: Service, groupId: bigint, note: GroupNote): void {
  const { type, operator, target = 0n, text, targetText = text, gone = [] } = note;
  const operatorUserInfo = userInfoOf(service, operator);
  const targetUserInfo = target ? userInfoOf(service, target) : undefined;
  const args = { name: (targetUserInfo ?? operatorUserInfo).nickname ?? '' };
  const tell = (id: typeof text) => ({ id, defaultValue: notices[id], arguments: { case: 'namedArguments', value: { args } } }) as const;
  const told = tell(text);
  const value = {
    groupId,
    operator,
    target,
    groupMessageType: type,
    operatorPerspective: told,
    targetPerspective: tell(targetText),
    otherMembersPerspective: told,
    otherManagerPerspective: told,
    operatorUserInfo,
    targetUserInfo,
  };
  sendMessage(service, {
    sender: user(operator),
    receiver: group(groupId),
    payload: { content: { case: 'groupSystemMessage', value } },
    // Who can't read the group's messages any more finds it among their own.
    owners: [group(groupId), ...gone.map(user)],
  });
}
