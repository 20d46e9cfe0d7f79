import { mentionPlainText } from '#core/mentions';
import type { Payload } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { named } from '#server/configuration/names';
import { tellDevices } from '#server/devices/news';
import { userInfoOf } from '#server/profile/people';
import { wantsToHearFrom } from '#server/profile/wantedNotices';
import type { Service } from '#server/service';

/** What a message is called that has no words */
const kinds: { readonly [Case in NonNullable<Payload['content']['case']>]?: string } = {
  imageMessage: '[Photo]',
  audioMessage: '[Voice]',
  videoMessage: '[Video]',
  powerEmoji: '[Sticker]',
  gameInviteMessage: 'Shall we play?',
  imGiftMessage: 'Gift',
};

/** What a message says in one line. */
function textOf({ content }: Payload, language: string): string {
  switch (content.case) {
    case 'textMessage':
    case 'atMessage':
      return mentionPlainText(content.value.content);
    case 'replyMessage':
      return content.value.replyPayload ? textOf(content.value.replyPayload, language) : '';
    case 'linkContentMessage':
      return content.value.originMsgPayload ? textOf(content.value.originMsgPayload, language) : '';
    default:
      return named(kinds[content.case!] ?? 'New message', language);
  }
}

/** Lets somebody who has closed the app know what another has written to them. */
export function announceMessage(service: Service, sender: bigint, uid: bigint, payload: Payload): void {
  tellOfPerson(service, sender, uid, (language) => textOf(payload, language));
}

/** The same for whatever is seen in the conversation with somebody. */
export function tellOfPerson(service: Service, by: bigint, uid: bigint, text: (language: string) => string, seconds?: number): void {
  if (service.isConnected(uid) || !wantsToHearFrom(service, uid, by)) return;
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
