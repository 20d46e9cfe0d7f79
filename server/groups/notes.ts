import { GroupSystemMessageGroupMessageType } from '#proto/messenger/notices_pb';
import type { PushType } from '#proto/offline_push/offline_push_pb';
import type { Service } from '#server/base/service';
import { group, sendMessage, user } from '#server/chat/messages';
import { named } from '#server/configuration/names';
import { notify } from '#server/devices/notices';
import { userInfoOf } from '#server/profile/people';
import { groupOf } from './groups';
import { memberTagsOf } from './memberTags';

/** What is told in a group, by the key under which the app has it in the reader's language. */
const notices = {
  group_notice_created: '{name} created the group',
  group_notice_joined: '{name} joined the group',
  group_notice_disbanded: '{name} disbanded the group',
  group_notice_left: '{name} left the group',
  group_notice_removed: '{name} was removed from the group',
  group_notice_removed_you: 'You were removed from the group',
  group_notice_declined: 'Your request to join was declined',
  group_notice_muted_all: 'Only administrators can write now',
  group_notice_unmuted_all: 'Everybody can write again',
  group_notice_muted: 'You have been muted',
  group_notice_unmuted: 'You can write again',
  group_notice_administrator: '{name} is now an administrator',
  group_notice_no_administrator: '{name} is no longer an administrator',
  group_notice_owner: '{name} owns the group now',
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
  /** It is nobody's business but the target's. */
  isPrivate?: boolean;
}

const isAboutNewcomer = (type: GroupSystemMessageGroupMessageType): boolean =>
  type === GroupSystemMessageGroupMessageType.MESSAGE_JOIN || type === GroupSystemMessageGroupMessageType.MESSAGE_INVITE;

/** Writes a line about what happened between the group's messages. */
export function noteInGroup(service: Service, groupId: bigint, note: GroupNote): void {
  const { type, operator, target = 0n, text, targetText = text, gone = [], isPrivate } = note;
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
    tags: target && isAboutNewcomer(type) ? memberTagsOf(service, target) : [],
  };
  sendMessage(service, {
    sender: user(operator),
    receiver: group(groupId),
    payload: { content: { case: 'groupSystemMessage', value } },
    // Who can't read the group's messages any more finds it among their own.
    owners: isPrivate ? [user(target)] : [group(groupId), ...gone.map(user)],
  });
}

interface Decision {
  type: PushType;
  by: bigint;
  /** What was decided, as `names.json` has it */
  text: string;
  /** Where it is seen, when that isn't the conversation */
  link?: string;
}

/** Tells somebody who looks elsewhere what was decided about them in a group, or waits for them there. */
export function tellDecision(service: Service, groupId: bigint, uid: bigint, { type, by, text, link }: Decision): void {
  notify(service, uid, {
    type,
    by,
    text: (language) => `${named(text, language)}: ${groupOf(service, groupId).name}`,
    link: link ?? `ombrel://chat?session=${groupId}_3`,
    picture: `/avatar/group/${groupId}`,
  });
}
