import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { ALL_MEMBERS_ID, mentionedPeople, mentionPlainText } from '#core/mentions';
import { type Payload, PayloadSchema } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import type { Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { isBlockBetween } from '#server/contacts/follows';
import { tellDevices } from '#server/devices/news';
import { groupOf } from '#server/groups/groups';
import { userInfoOf } from '#server/profile/people';
import { wantsInvitation, wantsNotice, wantsToHearFrom } from '#server/profile/wantedNotices';
import { type Kind, official, personal } from './kinds';

/** What a message is called that has no words */
const nameOf = (kind: Kind | undefined): string => (kind && { ...personal, ...official }[kind]) || 'New message';

/** What somebody has written, with names as they stand in messages */
function wordsOf({ content }: Payload): string {
  if (content.case === 'textMessage' || content.case === 'atMessage') return content.value.content;
  return content.case === 'replyMessage' && content.value.replyPayload ? wordsOf(content.value.replyPayload) : '';
}

/** What a message says in one line. */
function textOf(payload: Payload, language: string): string {
  const { content } = payload;
  if (content.case === 'replyMessage' && content.value.replyPayload) return textOf(content.value.replyPayload, language);
  return mentionPlainText(wordsOf(payload)) || named(nameOf(content.case), language);
}

/** Lets somebody who has closed the app know what another has written to them, as long as it is worth it. */
export function announceMessage(
  service: Service,
  sender: bigint,
  uid: bigint,
  payload: MessageInitShape<typeof PayloadSchema>,
  seconds?: number,
): void {
  if (payload.content?.case === 'gameInviteMessage' && !wantsInvitation(service, uid, sender)) return;
  tellOfPerson(service, sender, uid, (language) => textOf(create(PayloadSchema, payload), language), seconds);
}

/** The same for whatever is seen in the conversation with somebody. */
export function tellOfPerson(service: Service, by: bigint, uid: bigint, text: (language: string) => string, seconds?: number): void {
  if (service.isConnected(uid) || isBlockBetween(service, by, uid) || !wantsToHearFrom(service, uid, by)) return;
  const { language = '' } = userInfoOf(service, uid);
  const session = `${by}_${PeerType.USER}`;
  tellDevices(service, uid, {
    title: userInfoOf(service, by).nickname ?? '',
    body: text(language),
    icon: `/avatar/user/${by}`,
    tag: session,
    link: `chat?session=${session}`,
    seconds,
  });
}

/** In a group people talk all the time: who has closed the app hears only of what calls them, unless they have silenced it. */
export function announceMentions(service: Service, sender: bigint, groupId: bigint, payload: Payload): void {
  const called = mentionedPeople(wordsOf(payload));
  if (!called.length) return;
  const members = service.database.all<{ uid: bigint }>(
    'SELECT uid FROM group_member WHERE group_id = ? AND uid <> ? AND NOT gone AND NOT notification',
    [groupId, sender],
  );
  const session = `${groupId}_${PeerType.GROUP}`;
  const news = {
    title: groupOf(service, groupId).name,
    body: `${userInfoOf(service, sender).nickname ?? ''}: ${mentionPlainText(wordsOf(payload))}`,
    icon: `/avatar/group/${groupId}`,
    tag: session,
    link: `chat?session=${session}`,
  };
  for (const { uid } of members) {
    const isCalled = called.includes(uid) || called.includes(ALL_MEMBERS_ID);
    if (isCalled && wantsNotice(service, uid, PushType.PUSH_TYPE_GROUP_AT) && !isBlockBetween(service, sender, uid))
      tellDevices(service, uid, news);
  }
}
