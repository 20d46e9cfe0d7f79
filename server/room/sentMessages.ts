/*
 * Decides whether a person may send a given chat message in a room, and hands back the version the
 * service will stand behind. soundMessage is the way in: it looks up the check for the message's
 * kind, applies the room's restrictions to whoever isn't a manager, then runs that check on the
 * value. A check either throws a refusal or returns a value of the same kind, with fields that the
 * sender could have invented filled in by the server. Nothing is stored or sent here, so the
 * caller has to go on with the returned message and not with the one it passed in.
 */
import { randomInt } from 'node:crypto';
import { create } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { mentionPlainText } from '#core/mentions';
import { fitIntoChat } from '#core/roomPictures';
import { type ChannelImMessage, GameIdMessageSchema, GroupInviteImMessageSchema } from '#proto/channel/chat_pb';
import { CloseToTalk } from '#proto/core/enums_pb';
import { idIn } from '#server/base/ids';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { isSticker } from '#server/chat/stickers';
import { isUploaded } from '#server/files/uploads';
import { invitationTo } from '#server/groups/membership';
import { userInfoOf } from '#server/profile/people';
import { standingOf } from '#server/profile/standing';
import { soundBooking } from './booking';
import { isSeatEmoji } from './emojis';
import { soundTeamCode, soundTeamLink } from './outsideGame/outsideGame';
import { isManager, isSilenced } from './rights';
import { needFeature, type Room } from './rooms';
import { seatsOf } from './seats';

/**
 * Counted in UTF-16 units, as string length does, so an emoji outside the basic plane uses up two
 * of them.
 */
const LONGEST_TEXT = 200;
const LONGEST_CODE = 100;

const refused = (reason: string, text: string) => refusal(Code.InvalidArgument, reason, text);
const denied = (reason: string, text: string) => refusal(Code.PermissionDenied, reason, text);

/**
 * NonNullable drops the undefined case of an unset oneof, which leaves the names of real contents
 * only.
 */
type Kind = NonNullable<ChannelImMessage['content']['case']>;
/**
 * Picks the one member of the union with this case, so that each check sees the exact type of its
 * own value.
 */
type ValueOf<Name extends Kind> = Extract<ChannelImMessage['content'], { case: Name }>['value'];
interface Talk {
  service: Service;
  room: Room;
  uid: bigint;
}
/**
 * A check throws to refuse. What it returns replaces the sender's value entirely, so a field left
 * out of the result is lost.
 */
type Check<Name extends Kind> = (value: ValueOf<Name>, talk: Talk) => ValueOf<Name>;

/**
 * The length is measured on the trimmed plain text that mentionPlainText gives, but the message
 * itself goes on unchanged, outer spaces included. 200 characters pass, 201 don't, and a message
 * of nothing but spaces counts as empty and is refused.
 */
function checkText<Text extends { message: string }>(value: Text): Text {
  const { length } = mentionPlainText(value.message).trim();
  if (!length || length > LONGEST_TEXT) throw refused('TEXT_LENGTH', `A message has up to ${LONGEST_TEXT} characters`);
  return value;
}
/**
 * Unlike checkText, this returns the trimmed string, so " AB12 " goes on as "AB12". An empty code
 * is refused with the same reason as one over 100 characters.
 */
function copied({ copyString }: { copyString: string }): string {
  const code = copyString.trim();
  if (!code || code.length > LONGEST_CODE) throw refused('TEXT_LENGTH', 'The ID is too long');
  return code;
}
/**
 * A function rather than a constant, so that each refusal is a new error made where it is thrown.
 */
const noSticker = () => refused('NO_STICKER', 'This sticker is not here any more');

/**
 * What people say and show themselves; everything else comes from the service alone. Each refuses what can't be said now, and
 * takes everything that could have been forged from the service's own records.
 */
const checks: { readonly [Name in Kind]?: Check<Name> } = {
  text: checkText,
  flyText: checkText,
  // atNickname comes after the spread, so the name from the profile replaces whatever the sender
  // wrote there. Somebody without a nickname gives an empty string.
  atText: (value, { service }) => ({ ...checkText(value), atNickname: userInfoOf(service, idIn(value.atUid)).nickname ?? '' }),
  // Only the group's ID is read from the sender's value; the rest of the invitation is built from
  // what invitationTo returns for this person and group.
  groupInvite: ({ groupId }, { service, uid }) => create(GroupInviteImMessageSchema, invitationTo(service, groupId, uid)),
  // What leads into a game outside, or back to it
  gameId(value, { room }) {
    needFeature(room, 'outsideGame');
    // Built anew from the trimmed code alone, so no other field of the sender's value gets
    // through.
    return create(GameIdMessageSchema, { copyString: copied(value) });
  },
  teamCode(value, { room }) {
    needFeature(room, 'outsideGame');
    return soundTeamCode(room, copied(value));
  },
  teamLink({ teamLink }, { room }) {
    needFeature(room, 'outsideGame');
    return soundTeamLink(room, teamLink);
  },
  gangupBooking(value, { service, room, uid }) {
    needFeature(room, 'outsideGame');
    return soundBooking(service, room, uid, value);
  },
  image(value, { service }) {
    // Both addresses have to name uploaded images. The leading "/files/" is cut off first, since
    // uploads are looked up by their key: "/files/abc.jpg" is asked for as "abc.jpg", and an
    // address without that start is asked for as it is.
    if (![value.image, value.extraImage].every((address) => isUploaded(service, 'image', address.replace(/^\/files\//, ''))))
      throw refused('NO_FILE', 'The picture didn’t arrive, please try again');
    // The fields from fitIntoChat are spread last, so they win over those that the sender gave.
    return { ...value, ...fitIntoChat(value) };
  },
  powerEmoji(value, { service, uid }) {
    // The person is part of the question, so the same sticker can be refused to one and allowed to
    // another.
    if (!isSticker(service, uid, value)) throw noSticker();
    return { ...value, ...fitIntoChat(value) };
  },
  // The server draws the result, replacing any that the sender put in. randomInt leaves out its
  // upper bound, so image "2" gets 0 to 2 and every other image 0 to 5.
  gifEmoji: (value) => ({ ...value, randomValue: randomInt(value.imageId === '2' ? 3 : 6) }),
  // Needs no seat, unlike micEmoji, and asks about the emoji's ID alone.
  genericMicEmoji(value) {
    if (!isSeatEmoji(value.emojiId)) throw noSticker();
    return value;
  },
  micEmoji(value, { service, room, uid }) {
    // The seat is found by who sits on it, not by the micId in the message, so nobody can play an
    // emoji over somebody else's seat.
    const seat = seatsOf(service, room.id).find(({ micUid }) => micUid === uid);
    if (!seat) throw refusal(Code.FailedPrecondition, 'NOT_ON_MIC', 'Please take a seat first');
    // Here the emoji's type and the person's VIP level count as well, so this has to be decided
    // per person.
    if (!isSeatEmoji(value.emojiId, value.type, standingOf(service, uid).vipLevel)) throw noSticker();
    // micId comes after the spread so that the seat found above replaces the one the sender named.
    return { ...value, micId: seat.micId };
  },
};

/** What plays over people's seats stands in no chat. */
const isForSeats = (content: ChannelImMessage['content']) => content.case === 'micEmoji' || content.case === 'genericMicEmoji';

/** What a person may say in a room now, with everything that they could have forged taken from the service's own records. */
export function soundMessage(service: Service, room: Room, uid: bigint, message: ChannelImMessage | undefined): ChannelImMessage {
  const content = message?.content;
  // Covers a missing message, a message without content and a content whose case isn't set.
  if (!content?.case) throw refused('EMPTY_MESSAGE', 'There is nothing to send');
  const check = checks[content.case];
  // A kind without an entry in checks is refused to everybody, managers too, because this stands
  // before the question of rights. A new kind of message therefore stays closed to people until it
  // gets a check.
  if (!check) throw refused('OFFICIAL_MESSAGE', 'Only Vemo itself sends this');
  // Managers skip the three restrictions below, but their message still goes through the check of
  // its kind.
  if (!isManager(service, room, uid)) {
    // Silence comes first and covers every kind, even the emojis that play over seats.
    if (isSilenced(service, room, uid)) throw denied('SILENCED', 'You may not write in this room');
    // Emojis for seats are let through because they don't appear in the chat that is closed.
    // Number() matters for the comparison: a bigint is never strictly equal to a number, so a
    // bigint column would never match the enum.
    if (!isForSeats(content) && Number(room.close_to_talk) === CloseToTalk.NOT_ALLOWED)
      throw denied('CLOSE_TO_TALK', 'The chat of this room is closed');
    if (content.case === 'image' && room.prohibition_of_figure) throw denied('NO_PICTURES', 'This room doesn’t want pictures');
  }

  const { case: kind, value } = content;
  // The compiler can't see that the check and the value were chosen by the same case, hence the
  // cast. It holds as long as check is looked up with content.case and value comes from the same
  // content.
  const made = (check as (asked: typeof value, talk: Talk) => typeof value)(value, { service, room, uid }); // it knows its own kind
  // A new object, so the message passed in keeps its old content. Fields outside the content are
  // copied as they came; no check has looked at them.
  return { ...message!, content: { case: kind, value: made } as typeof content };
}
