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
import { soundCode } from './outsideGame/outsideGame';
import { isManager, isSilenced } from './rights';
import { needFeature, type Room } from './rooms';
import { seatsOf } from './seats';

const LONGEST_TEXT = 200;
const LONGEST_CODE = 100;

/** What people say and show themselves; everything else comes from the service alone. */
const personal = new Set<ChannelImMessage['content']['case']>([
  'text',
  'flyText',
  'atText',
  'gameId',
  'teamCode',
  'teamLink',
  'image',
  'powerEmoji',
  'gifEmoji',
  'micEmoji',
  'genericMicEmoji',
  'gangupBooking',
  'groupInvite',
]);

/** What leads into a game outside, or back to it */
const ofOutsideGame = new Set<ChannelImMessage['content']['case']>(['gameId', 'teamCode', 'teamLink', 'gangupBooking']);

const refused = (reason: string, text: string) => refusal(Code.InvalidArgument, reason, text);
const denied = (reason: string, text: string) => refusal(Code.PermissionDenied, reason, text);

/** What plays over people's seats stands in no chat. */
const isForSeats = (content: ChannelImMessage['content']) => content.case === 'micEmoji' || content.case === 'genericMicEmoji';

/** What a person may say in a room now, with everything that they could have forged taken from the service's own records. */
export function soundMessage(service: Service, room: Room, uid: bigint, message: ChannelImMessage | undefined): ChannelImMessage {
  const content = message?.content;
  if (!content?.case) throw refused('EMPTY_MESSAGE', 'There is nothing to send');
  if (!personal.has(content.case)) throw refused('OFFICIAL_MESSAGE', 'Only Vemo itself sends this');
  if (!isManager(service, room, uid)) {
    if (isSilenced(service, room, uid)) throw denied('SILENCED', 'You may not write in this room');
    if (!isForSeats(content) && Number(room.close_to_talk) === CloseToTalk.NOT_ALLOWED)
      throw denied('CLOSE_TO_TALK', 'The chat of this room is closed');
    if (content.case === 'image' && room.prohibition_of_figure) throw denied('NO_PICTURES', 'This room doesn’t want pictures');
  }

  if (ofOutsideGame.has(content.case)) needFeature(room, 'outsideGame');
  switch (content.case) {
    case 'text':
    case 'flyText':
    case 'atText': {
      const { length } = mentionPlainText(content.value.message).trim();
      if (!length || length > LONGEST_TEXT) throw refused('TEXT_LENGTH', `A message has up to ${LONGEST_TEXT} characters`);
      if (content.case === 'atText') content.value.atNickname = userInfoOf(service, idIn(content.value.atUid)).nickname ?? '';
      break;
    }
    case 'groupInvite':
      message!.content = {
        case: 'groupInvite',
        value: create(GroupInviteImMessageSchema, invitationTo(service, content.value.groupId, uid)),
      };
      break;
    case 'teamLink':
      message!.content = soundCode(room, content);
      break;
    case 'gameId':
    case 'teamCode': {
      const copyString = content.value.copyString.trim();
      if (!copyString || copyString.length > LONGEST_CODE) throw refused('TEXT_LENGTH', 'The ID is too long');
      content.value.copyString = copyString;
      message!.content =
        content.case === 'teamCode' ? soundCode(room, content) : { case: 'gameId', value: create(GameIdMessageSchema, { copyString }) };
      break;
    }
    case 'image': {
      const { image, extraImage } = content.value;
      if (![image, extraImage].every((address) => isUploaded(service, 'image', address.replace(/^\/files\//, '')))) {
        throw refused('NO_FILE', 'The picture didn’t arrive, please try again');
      }
      Object.assign(content.value, fitIntoChat(content.value));
      break;
    }
    case 'powerEmoji':
      if (!isSticker(service, uid, content.value)) throw refused('NO_STICKER', 'This sticker is not here any more');
      Object.assign(content.value, fitIntoChat(content.value));
      break;
    case 'genericMicEmoji':
      if (!isSeatEmoji(content.value.emojiId)) throw refused('NO_STICKER', 'This sticker is not here any more');
      break;
    case 'micEmoji': {
      const { emojiId, type } = content.value;
      const seat = seatsOf(service, room.id).find(({ micUid }) => micUid === uid);
      if (!seat) throw refusal(Code.FailedPrecondition, 'NOT_ON_MIC', 'Please take a seat first');
      if (!isSeatEmoji(emojiId, type, standingOf(service, uid).vipLevel)) throw refused('NO_STICKER', 'This sticker is not here any more');
      content.value.micId = seat.micId;
      break;
    }
    case 'gangupBooking':
      content.value = soundBooking(service, room, uid, content.value);
      break;
    case 'gifEmoji':
      content.value.randomValue = randomInt(content.value.imageId === '2' ? 3 : 6);
  }
  return message!;
}
