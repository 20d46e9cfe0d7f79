import { randomInt } from 'node:crypto';
import { create, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { ALL_MEMBERS_ID, mentionedPeople, mentionPlainText } from '#core/mentions';
import { GameTagMessageSchema, QuestionSchema } from '#proto/messenger/basic_contents_pb';
import { ChampionGameInviteSchema } from '#proto/messenger/champion_pb';
import { MessageSchema, type Payload, PayloadSchema, type ReplyMessage } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import {
  type CommonShareMessage,
  type CommonShareMessageV2,
  CommonShareMessageV2Schema,
  CommonShareMessageV2ShareType,
} from '#proto/messenger/shares_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { invitationToTeam } from '#server/championship/teams';
import { downloadUrl, isUploaded, type UploadKind } from '#server/files/uploads';
import { needGroupManager } from '#server/groups/groups';
import { postInfosOf } from '#server/posts/posts';
import { userInfosOf } from '#server/profile/people';
import { tagCollectionsOf } from '#server/profile/tags';
import { pictureOf } from '#server/share/previews';
import { invitationInto } from './invitations';
import { type End, messageOf, personal } from './messages';
import { questionFrom } from './questions';
import { isSticker } from './stickers';

const LONGEST_TEXT = 500;
/** A full text with mentions, an answer to another one, takes a quarter of it. */
const MOST_BYTES = 16 * 1024;

const refused = (reason: string, text: string) => refusal(Code.InvalidArgument, reason, text);

/** What a person may send, with everything that they could have forged taken from the service's own records. */
export function soundPayload(service: Service, payload: Payload | undefined, sender: End, receiver: End): Payload {
  const content = payload?.content;
  if (!content?.case) throw refused('EMPTY_MESSAGE', 'There is nothing to send');
  if (!personal.has(content.case)) throw refused('OFFICIAL_MESSAGE', 'Only Vemo itself sends this');
  const sound: MessageInitShape<typeof PayloadSchema> = { content };

  /** The address of a file of this kind that really is here. */
  const fileUrl = (kind: UploadKind, key: string) => {
    if (!isUploaded(service, kind, key)) throw refused('NO_FILE', 'A file did not arrive');
    return downloadUrl(key);
  };

  switch (content.case) {
    case 'textMessage':
    case 'atMessage': {
      const { length } = mentionPlainText(content.value.content);
      if (!length || length > LONGEST_TEXT) throw refused('TEXT_LENGTH', `A message has up to ${LONGEST_TEXT} characters`);
      if (content.case === 'textMessage') Object.assign(content.value, { htmlText: '', reference: undefined });
      if (receiver.type === PeerType.GROUP && mentionedPeople(content.value.content).includes(ALL_MEMBERS_ID))
        needGroupManager(service, receiver.id, sender.id);
      break;
    }
    case 'imageMessage': {
      const url = fileUrl('image', content.value.objectId);
      Object.assign(content.value, { thumbnailUrl: url, bigImageUrl: url, originalImageUrl: url, imageLink: '' });
      break;
    }
    case 'audioMessage':
      content.value.url = fileUrl('audio', content.value.objectId);
      break;
    case 'videoMessage':
      content.value.imageUrl = fileUrl('image', content.value.imageObjectId);
      content.value.videoUrl = fileUrl('video', content.value.videoObjectId);
      break;
    case 'powerEmoji':
      if (!isSticker(service, sender.id, content.value, receiver.id)) throw refused('NO_STICKER', 'This sticker is not here any more');
      break;
    case 'championGameInvite':
      content.value = create(ChampionGameInviteSchema, invitationToTeam(service, sender.id));
      break;
    case 'channelShareMessage':
      content.value = invitationInto(service, content.value.channelId, sender.id);
      break;
    case 'commonShareMessage': {
      const { actionUrl, imageUrl } = content.value;
      const post = postFrom(service, actionUrl, sender.id);
      if (!actionUrl.startsWith('ombrel://') || !(post || isOwnPicture(imageUrl)))
        throw refused('FOREIGN_SHARE', 'Only what is in Vemo can be shared');
      Object.assign(content.value, post ?? { data: {} });
      break;
    }
    case 'commonShareMessageV2':
      content.value = create(CommonShareMessageV2Schema, pageFrom(content.value));
      break;
    case 'gameTagMessage': {
      const card = tagCollectionsOf(service, sender.id).gameTags.find(({ id }) => id === content.value.tagCollection?.id);
      if (!card) throw refused('NO_GAME_CARD', 'Only what one plays oneself can be shown');
      content.value = create(GameTagMessageSchema, { tagCollection: card });
      break;
    }
    case 'gifEmojiMessage':
      content.value.randomValue = randomInt(content.value.imageId === '2' ? 3 : 6);
      break;
    case 'question':
      if (receiver.type === PeerType.GROUP) throw refused('OFFICIAL_MESSAGE', 'Only Vemo itself sends this');
      content.value = create(QuestionSchema, questionFrom(service, sender.id));
      break;
    case 'replyMessage':
      // Each would quote the other with all that it quotes.
      if (content.value.replyPayload?.content.case === 'replyMessage') throw refused('NESTED_REPLY', 'An answer holds no other answer');
      content.value.replyPayload = soundPayload(service, content.value.replyPayload, sender, receiver);
      content.value.originMessage = quoted(service, content.value, sender, receiver);
  }
  const made = create(PayloadSchema, sound);
  if (toBinary(PayloadSchema, made).length > MOST_BYTES) throw refused('MESSAGE_SIZE', 'This is too much for one message');
  return made;
}

/** What people have uploaded goes out as a picture of its own, to those who follow them. */
const isOwnPicture = (address: string) => /^(\/(?!\/|files\/)|$)/.test(address);

/** A web page that somebody came upon in the app: a picture of this service's own, a text, and the way there. */
function pageFrom({ content, action }: CommonShareMessageV2): MessageInitShape<typeof CommonShareMessageV2Schema> {
  const parts = content.map((part) => part.content);
  const text = parts.find((part) => part.case === 'text')?.value.content ?? '';
  const picture = parts.find((part) => part.case === 'image')?.value.url ?? '';
  const url = action?.url ?? '';
  if (!url.startsWith('ombrel://webview?url=') || !(picture === 'default' || isOwnPicture(picture)) || !text || text.length > LONGEST_TEXT)
    throw refused('FOREIGN_SHARE', 'Only what is in Vemo can be shared');
  return {
    shareType: CommonShareMessageV2ShareType.ACTIVITY,
    content: [
      { content: { case: 'image', value: { url: picture || 'default' } } },
      { content: { case: 'text', value: { content: text } }, textStyle: { fontSize: 14, fontWeight: 3 } },
    ],
    action: { url },
  };
}

/** What a post that is shared says and shows, and who made it. Nothing for other things. */
function postFrom(service: Service, actionUrl: string, reader: bigint): Partial<CommonShareMessage> | undefined {
  const id = /^ombrel:\/\/ugcPost\?postId=(\d{1,18})$/.exec(actionUrl)?.[1];
  if (!id) return undefined;
  const [post] = postInfosOf(service, [BigInt(id)], reader);
  if (!post?.creator) throw refused('NO_POST', 'This post was deleted');
  const { uid, nickname = '' } = post.creator;
  const { imgUrl = '', imgIsVideo } = pictureOf(post);
  return {
    content: mentionPlainText(post.content ?? ''),
    imageUrl: imgUrl,
    data: { creatorUid: `${uid}`, creatorNickName: nickname, imageType: imgIsVideo ? '2' : '0' },
  };
}

/** The message that is answered, as it was sent but without what it answers itself; it has to belong to the same conversation. */
function quoted(service: Service, { originMessage }: ReplyMessage, sender: End, receiver: End): ReplyMessage['originMessage'] {
  const origin = originMessage && messageOf(service, originMessage.messageId);
  const ends = [origin?.sender.id, origin?.receiver.id];
  const isHere =
    origin?.receiver.type === receiver.type &&
    (receiver.type === PeerType.GROUP ? origin?.receiver.id === receiver.id : ends.includes(sender.id) && ends.includes(receiver.id));
  if (!origin || !isHere) throw refused('NO_MESSAGE', 'The message that you answer is not here any more');
  const [writer] = userInfosOf(service, [origin.sender.id]);
  const { content } = origin.payload;
  return create(MessageSchema, {
    messageId: origin.id,
    sender: { ...origin.sender, name: writer?.nickname },
    receiver: origin.receiver,
    payload: origin.status ? undefined : content.case === 'replyMessage' ? content.value.replyPayload : origin.payload,
    messageStatus: origin.status,
  });
}
