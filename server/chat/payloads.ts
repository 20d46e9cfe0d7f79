/*
 * Decides what a person may send and rebuilds it from what the service knows. `soundPayload` is
 * the way in: it turns away kinds that people may not send, hands the value to the check for its
 * kind, and measures the result. A check either throws a refusal or gives back the value to be
 * stored, with addresses, names and quotes read from the service's own records where there are
 * any. Answers pass through the same way once more for their own content, and carry a shortened
 * copy of the message they quote.
 */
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
import { isPersonal, type Kind, type Personal } from './kinds';
import { type End, messageOf } from './messages';
import { questionFrom } from './questions';
import { isSticker } from './stickers';

/**
 * Counts the units of a JavaScript string, so an emoji may take two or more.
 */
const LONGEST_TEXT = 500;
/** A full text with mentions, an answer to another one, takes a quarter of it. */
const MOST_BYTES = 16 * 1024;

const refused = (reason: string, text: string) => refusal(Code.InvalidArgument, reason, text);

/**
 * What a check may need besides the value itself: whose records to look into, and who is to get
 * the message.
 */
interface Talk {
  service: Service;
  sender: End;
  receiver: End;
}
/**
 * Picks the value type that belongs to one kind out of the union, so each check below sees only
 * the fields of its own kind.
 */
type ValueOf<Name extends Kind> = Extract<Payload['content'], { case: Name }>['value'];

/** The address of a file of this kind that really is here. */
function fileUrl({ service }: Talk, kind: UploadKind, key: string): string {
  // The key comes from the client, so it is looked up before an address is made of it.
  if (!isUploaded(service, kind, key)) throw refused('NO_FILE', 'A file did not arrive');
  return downloadUrl(key);
}

/**
 * Mentions count as the text that people see, not as the longer form in which they are written. A
 * text of 500 passes, one of 501 or an empty one doesn't.
 */
function checkText(text: string, { service, sender, receiver }: Talk): void {
  const { length } = mentionPlainText(text);
  if (!length || length > LONGEST_TEXT) throw refused('TEXT_LENGTH', `A message has up to ${LONGEST_TEXT} characters`);
  // Mentioning everybody in a group takes a manager. The call gives nothing back that is used
  // here: it stops the message by throwing.
  if (receiver.type === PeerType.GROUP && mentionedPeople(text).includes(ALL_MEMBERS_ID)) needGroupManager(service, receiver.id, sender.id);
}

/** Each refuses what can't be sent, and takes everything that could have been forged from the service's own records. */
const checks: { readonly [Name in Personal]: (value: ValueOf<Name>, talk: Talk) => ValueOf<Name> } = {
  atMessage(value, talk) {
    checkText(value.content, talk);
    return value;
  },
  textMessage(value, talk) {
    checkText(value.content, talk);
    // These two fields are emptied whatever the client put there, since only `content` has been
    // checked.
    return { ...value, htmlText: '', reference: undefined };
  },
  imageMessage(value, talk) {
    const url = fileUrl(talk, 'image', value.objectId);
    // All three sizes lead to the one uploaded file. Addresses from the client are overwritten
    // because they come after the spread.
    return { ...value, thumbnailUrl: url, bigImageUrl: url, originalImageUrl: url, imageLink: '' };
  },
  audioMessage: (value, talk) => ({ ...value, url: fileUrl(talk, 'audio', value.objectId) }),
  // Needs two uploads, the film and its still picture. If either is missing, the whole message is
  // refused.
  videoMessage: (value, talk) => ({
    ...value,
    imageUrl: fileUrl(talk, 'image', value.imageObjectId),
    videoUrl: fileUrl(talk, 'video', value.videoObjectId),
  }),
  // The value goes on exactly as it came, so `isSticker` has to judge every address in it.
  powerEmoji(value, { service, sender, receiver }) {
    if (!isSticker(service, sender.id, value, receiver.id)) throw refused('NO_STICKER', 'This sticker is not here any more');
    return value;
  },
  // Ignores what was sent: the invitation is made wholly from the records about the sender's team.
  championGameInvite: (_, { service, sender }) => create(ChampionGameInviteSchema, invitationToTeam(service, sender.id)),
  // Takes only the number of the room from the client. A name sent along with it is dropped.
  channelShareMessage: ({ channelId }, { service, sender }) => invitationInto(service, channelId, sender.id),
  commonShareMessage(value, { service, sender }) {
    // Undefined when the link isn't one to a post. A link to a post that is gone throws here
    // already.
    const post = postFrom(service, value.actionUrl, sender.id);
    // The link has to stay in the app in either case. The picture that was sent matters only
    // without a post, as a post brings its own.
    if (!value.actionUrl.startsWith('ombrel://') || !(post || isOwnPicture(value.imageUrl)))
      throw refused('FOREIGN_SHARE', 'Only what is in Vemo can be shared');
    // A post replaces text, picture and data. Without one, the data is emptied so that no creator
    // can be claimed.
    return { ...value, ...(post ?? { data: {} }) };
  },
  commonShareMessageV2: (value) => create(CommonShareMessageV2Schema, pageFrom(value)),
  gameTagMessage({ tagCollection }, { service, sender }) {
    // The client only says which game. The card is the sender's own, and without one for that game
    // there is nothing to show.
    const card = tagCollectionsOf(service, sender.id).gameTags.find(({ id }) => id === tagCollection?.id);
    if (!card) throw refused('NO_GAME_CARD', 'Only what one plays oneself can be shown');
    return create(GameTagMessageSchema, { tagCollection: card });
  },
  // The upper bound of `randomInt` is left out: image '2' gives 0 to 2, all others 0 to 5. It is
  // drawn once, before storing, so both people see the same.
  gifEmojiMessage: (value) => ({ ...value, randomValue: randomInt(value.imageId === '2' ? 3 : 6) }),
  // Drawn up for the sender from the service's side, whatever the value held, and only between two
  // people.
  question(_, { service, sender, receiver }) {
    if (receiver.type === PeerType.GROUP) throw refused('OFFICIAL_MESSAGE', 'Only Vemo itself sends this');
    return create(QuestionSchema, questionFrom(service, sender.id));
  },
  replyMessage(value, { service, sender, receiver }) {
    // Each would quote the other with all that it quotes.
    if (value.replyPayload?.content.case === 'replyMessage') throw refused('NESTED_REPLY', 'An answer holds no other answer');
    // The inner content goes through `soundPayload` with the same two ends, so it has to meet the
    // rules for its own kind. As an answer was refused above, this goes one level deep at most.
    return {
      ...value,
      replyPayload: soundPayload(service, value.replyPayload, sender, receiver),
      originMessage: quoted(service, value, sender, receiver),
    };
  },
};

/** What a person may send, checked. */
export function soundPayload(service: Service, payload: Payload | undefined, sender: End, receiver: End): Payload {
  const content = payload?.content;
  if (!content?.case) throw refused('EMPTY_MESSAGE', 'There is nothing to send');
  if (!isPersonal(content.case)) throw refused('OFFICIAL_MESSAGE', 'Only Vemo itself sends this');
  const { case: kind, value } = content;
  // TypeScript can't see that the kind picks the check that fits the value, hence the cast.
  const check = checks[kind] as (asked: typeof value, talk: Talk) => typeof value; // each knows its own kind
  // Built from the checked content alone, so any other field of the sent payload is left behind.
  const made = create(PayloadSchema, { content: { case: kind, value: check(value, { service, sender, receiver }) } as typeof content });
  // Measured after the check, because that may add to it: an answer now holds the quoted message
  // as well.
  if (toBinary(PayloadSchema, made).length > MOST_BYTES) throw refused('MESSAGE_SIZE', 'This is too much for one message');
  return made;
}

/** What people have uploaded goes out as a picture of its own, to those who follow them. */
const isOwnPicture = (address: string) => /^(\/(?!\/|files\/)|$)/.test(address);

/** A web page that somebody came upon in the app: a picture of this service's own, a text, and the way there. */
function pageFrom({ content, action }: CommonShareMessageV2): MessageInitShape<typeof CommonShareMessageV2Schema> {
  // Only the first text and the first picture count. Further parts are dropped without a refusal.
  const parts = content.map((part) => part.content);
  const text = parts.find((part) => part.case === 'text')?.value.content ?? '';
  const picture = parts.find((part) => part.case === 'image')?.value.url ?? '';
  const url = action?.url ?? '';
  // The page has to open inside the app. `/pictures/a.svg`, 'default' or no picture will do, while
  // `//elsewhere/a.svg` and `/files/a.png` are refused. The text is required here.
  if (!url.startsWith('ombrel://webview?url=') || !(picture === 'default' || isOwnPicture(picture)) || !text || text.length > LONGEST_TEXT)
    throw refused('FOREIGN_SHARE', 'Only what is in Vemo can be shared');
  // A new page with fixed type and text style, so nothing passes but the picture, the text and the
  // address just checked.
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
  // The whole link has to match, with nothing after the number. Eighteen digits fit into a signed
  // 64-bit number, which nineteen might not.
  const id = /^ombrel:\/\/ugcPost\?postId=(\d{1,18})$/.exec(actionUrl)?.[1];
  // Lets the caller go on with its rule for other links, unlike a missing post, which is refused.
  if (!id) return undefined;
  const [post] = postInfosOf(service, [BigInt(id)], reader);
  if (!post?.creator) throw refused('NO_POST', 'This post was deleted');
  const { uid, nickname = '' } = post.creator;
  const { imgUrl = '', imgIsVideo } = pictureOf(post);
  // Mentions become plain text here. A post without a picture gives an empty address, which clears
  // whatever the sender had put in.
  return {
    content: mentionPlainText(post.content ?? ''),
    imageUrl: imgUrl,
    data: { creatorUid: `${uid}`, creatorNickName: nickname, imageType: imgIsVideo ? '2' : '0' },
  };
}

/** The message that is answered, as it was sent but without what it answers itself; it has to belong to the same conversation. */
function quoted(service: Service, { originMessage }: ReplyMessage, sender: End, receiver: End): ReplyMessage['originMessage'] {
  const origin = originMessage && messageOf(service, originMessage.messageId);
  // Between two people either may have written the message. With people 1 and 2, one sent from 2
  // to 1 gives the ends 2 and 1, and both are found, whoever answers. For a group, its number as
  // receiver decides. The kind is compared first, since a person and a group can have the same
  // number.
  const ends = [origin?.sender.id, origin?.receiver.id];
  const isHere =
    origin?.receiver.type === receiver.type &&
    (receiver.type === PeerType.GROUP ? origin?.receiver.id === receiver.id : ends.includes(sender.id) && ends.includes(receiver.id));
  // A message that doesn't exist and one from another conversation get the same refusal.
  if (!origin || !isHere) throw refused('NO_MESSAGE', 'The message that you answer is not here any more');
  // The name is the writer's present one, and is stored with the answer.
  const [writer] = userInfosOf(service, [origin.sender.id]);
  const { content } = origin.payload;
  // Any status but zero, such as deleted or withdrawn, leaves the quote without its content. Of an
  // answer only its own words are kept, not what it quoted, so a chain of answers doesn't grow.
  return create(MessageSchema, {
    messageId: origin.id,
    sender: { ...origin.sender, name: writer?.nickname },
    receiver: origin.receiver,
    payload: origin.status ? undefined : content.case === 'replyMessage' ? content.value.replyPayload : origin.payload,
    messageStatus: origin.status,
  });
}
