/*
 * Handles two invitations to talk: the question to somebody whom another person has put on a seat,
 * and the offer that the app makes by itself to a listener. Both wait on timers tied to the room's
 * scope and take their turn among other dialogs. As requests and dialogs take time, the conditions
 * are tested again after the waits. The offer passes from `inviteByItself`, which judges the room,
 * to `offerSeat`, which uses up one of the person's limited turns. An accepted question or seat
 * offer is reported to the service.
 */
import { logWarn } from '#core/log';
import { currentPageName, openPages } from '#core/pages';
import type { RoomKind } from '#core/roomKinds';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { takeTurn } from '#core/store/howOften';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { lookupMessage } from '#l10n';
import { askPermission } from '#platform/permissions';
import { Channel } from '#proto/channel/channel_pb';
import { HugUpType, MicSpaceMode } from '#proto/channel/enums_pb';
import { UserAgreeInviteType } from '#proto/channel/seats_pb';
import { ActiveState } from '#proto/core/enums_pb';
import { showInTurn, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { guideConfiguration } from '../../ground/roomConfiguration';
import type { Room } from '../../room';
import { holdMic } from '../holdMic';

/**
 * The seat is looked up only after this second has passed; whoever has none by then is not asked.
 */
const NOTICE_MS = 1_000;

/** Asks who was brought onto a seat whether they want to talk, and invites who has listened for a while. */
export function watchInvitations(room: Room): void {
  room.on('channelOpMic', ({ operation }) => {
    const isForMe = operation.case === 'hugUpMic' && operation.value.targetUid === currentUserId.peek();
    const ask = () => void showInTurn(() => askToTalk(room), { kind: 'request' });
    // Only the `INVITE` type leads to the question. Other ways of being brought up, and notices
    // about other people, pass without one.
    if (isForMe && operation.value.hugUpType === HugUpType.INVITE) setScopedTimeout(room.scope, ask, NOTICE_MS);
  });
  const invite = () => inviteByItself(room).catch((error) => logWarn('channel_live_manager', 'autoInviteCheck', error));
  void pace(false).then(({ delay }) => {
    // The configuration may arrive after the person has left, so the scope is checked before a
    // timer is tied to it. The delay is in seconds: 10 becomes 10,000 ms. The check runs once per
    // call of `watchInvitations`, not repeatedly.
    if (!room.scope.ended) setScopedTimeout(room.scope, () => void invite(), delay * SECOND);
  });
}

const QUESTION = 'UpMicNoticeDialog';

async function askToTalk({ id, seats, microphone, scope }: Room): Promise<void> {
  if (!seats.mine.peek()) return;
  // Looked up anew at each call, because the dialog's page does not exist yet when the watch below
  // begins, and may be gone when `close` runs.
  const findQuestion = () => openPages.peek().find(({ name }) => name === QUESTION);
  const close = () => findQuestion()?.close();
  // Who has lost the seat again, or the room, has nothing to answer.
  const stop = watch(scope, () => (microphone.isSeated.value ? close : undefined));
  const wantsTo = await showTwoButtonDialog({
    message: lookupMessage('channel_self_be_hug_up_mic'),
    cancelLabel: lookupMessage('channel_invite_up_mic_navigate_up'),
    confirmLabel: lookupMessage('channel_invite_up_mic_positive_up'),
    dismissible: false,
    name: QUESTION,
  });
  // The watch has to end with the dialog, or it would live on until the room's scope ends.
  stop();
  // The dialog also ends when the seat is lost, and then there is nothing to leave and nothing to
  // report.
  if (!seats.mine.peek()) return;
  // The permission is requested only after a yes. A no and a refused permission end alike: the
  // person leaves the seat. The microphone is unmuted only below this line.
  if (!wantsTo || (await askPermission('microphone')) !== 'granted') return void seats.leave().catch(showRequestError);
  microphone.setSelfMute(false);
  await tellAgreed(id, UserAgreeInviteType.INVITE);
}

/**
 * A failure is logged and goes no further, so callers can await this without handling errors; the
 * person keeps the seat either way.
 */
const tellAgreed = (channelId: bigint, type: UserAgreeInviteType) =>
  unaryCall(Channel.method.userAgreeInvite, { type, channelId, opUid: currentUserId.peek() }, { silent: true }).catch((error) =>
    logWarn('channel_live_manager', 'userAgreeInvite', error),
  );

const SECOND = 1_000;
/**
 * `daily` is a number of times, the rest are seconds: an hour before the next offer in the same
 * room, ten minutes in another.
 */
const usual = { delay: 10, daily: 3, sameRoom: 3600, otherRoom: 600 };

/** When and how often listeners are invited, in seconds. */
async function pace(isGame: boolean): Promise<typeof usual> {
  // Each value falls back by itself, and with `||` a zero counts as missing: a configured delay of
  // 0 gives 10 seconds, not an immediate offer.
  const { delayInvite, dayLimit, gameChannelDayLimit, sameRoom, differenceRoom } = (await guideConfiguration())?.autoInviteHoldMic ?? {};
  return {
    delay: delayInvite || usual.delay,
    daily: (isGame ? gameChannelDayLimit : dayLimit)?.times || usual.daily,
    sameRoom: sameRoom?.timeCount || usual.sameRoom,
    otherRoom: differenceRoom?.timeCount || usual.otherRoom,
  };
}

/**
 * A kind of room that is absent here gets no offers, since `inviteByItself` stops without a text.
 */
const texts: {
  readonly [Kind in RoomKind]?: 'channel_mic_invite_txt' | 'channel_mic_invite_txt_for_music' | 'channel_mic_invite_txt_for_game';
} = {
  openStage: 'channel_mic_invite_txt',
  party: 'channel_mic_invite_txt',
  cinema: 'channel_mic_invite_txt',
  karaoke: 'channel_mic_invite_txt_for_music',
  game: 'channel_mic_invite_txt_for_game',
  team: 'channel_mic_invite_txt_for_game',
};

/** Notes that the person is invited; false when they were often enough, or a moment ago. */
async function mayInvite(roomId: bigint, isGame: boolean): Promise<boolean> {
  const { daily: perDay, sameRoom, otherRoom } = await pace(isGame);
  const keyOf = (name: string) => `${name}_${currentUserId.peek()}`;
  const roomKey = keyOf('lastAutoInviteChannelId_');
  const countKey = keyOf(isGame ? 'todayAutoInviteCountForGame_' : 'todayAutoInviteCount_');
  // The interval depends on where the last offer was made. With the usual values it is 3,600,000
  // ms if that was this room and 600,000 ms otherwise. The time of the last offer is shared by all
  // rooms, while games count their daily number separately.
  const every = (userSettingGetText(roomKey) === String(roomId) ? sameRoom : otherRoom) * SECOND;
  const dayKey = `${countKey}_since`;
  if (!takeTurn({ key: keyOf('lastAutoInviteTime_'), every, perDay, countKey, dayKey })) return false;
  // Written only after the turn was granted, so a refused try does not change which interval
  // applies next.
  userSettingSet(roomKey, String(roomId));
  return true;
}

/** Whether somebody is there who looks after the room, and no game has begun, or is full, that one could only watch. */
async function isWelcoming({ id: channelId, game }: Room): Promise<boolean> {
  // What is known locally comes first and saves both requests. If either request fails, the error
  // reaches `watchInvitations`, which logs it, and no offer is made.
  if (game.isRunning.peek()) return false;
  const keepers = { channelId, limit: 1, selection: { case: 'onlineOwnerReq' as const, value: {} } };
  const [{ totalCount }, { activeState, joinCount, maxGamerCount }] = await Promise.all([
    unaryCall(Channel.method.getChannelMemberList, keepers, { silent: true }),
    unaryCall(Channel.method.checkAutoInviteMic, { channelId }, { silent: true }),
  ]);
  // A maximum of 0 means that no limit applies: 4 of 4 is full, 4 of 0 is not.
  const isFull = maxGamerCount > 0 && joinCount >= maxGamerCount;
  return totalCount > 0 && activeState !== ActiveState.ACTIVE_STATE_PLAYING && !isFull;
}

/** Proposes a free seat to somebody who listens where others talk, or a song where they sing. */
async function inviteByItself(room: Room): Promise<void> {
  const { seats, roles, info, karaoke, chat } = room;
  const isRanked = info.has('seatQueue') && seats.spaceMode.peek() === MicSpaceMode.RANK_MODE;
  const text = texts[info.kind.peek()];
  const isForStage = info.has('songStage');
  // A seat must be free and another one taken, so nobody is invited to talk alone.
  const hasCompanyAndRoom = () => seats.hasFree.peek() && seats.all.peek().some(({ micUid }) => micUid);
  const isListening = () =>
    !room.scope.ended &&
    currentPageName.peek() === 'channel_live' &&
    !chat.isSilenced.peek() &&
    !roles.isManager.peek() &&
    !seats.mine.peek() &&
    seats.autoInvite.peek() &&
    (isForStage ? !karaoke.hasQueued() : hasCompanyAndRoom());
  // Cheap tests stand before the requests, and `isListening` runs again after them, because the
  // person may have sat down, left the page or been silenced meanwhile. The same function goes
  // along as `when`, for the wait until the dialog's turn.
  if (!text || isRanked || !isListening() || !(await isWelcoming(room)) || !isListening()) return;
  await showInTurn(() => offerSeat(room, text), { when: isListening });
}

async function offerSeat(room: Room, text: NonNullable<(typeof texts)[RoomKind]>): Promise<void> {
  // Asked here rather than earlier, so an offer that never gets its turn does not use up one of
  // the day's.
  if (!(await mayInvite(room.id, room.info.has('players')))) return;
  const accepted = await showTwoButtonDialog({
    message: lookupMessage(text, { n: room.joined.peek().enterEvent?.username ?? '' }),
    cancelLabel: lookupMessage('channel_invite_up_mic_navigate_up'),
    confirmLabel: lookupMessage('voice_match_float_button_accept'),
    about: room.scope,
    name: 'channel_mic_invite',
  });
  if (!accepted) return;
  if (room.info.has('songStage')) return (await import('#features/room-media/karaoke/SongSheet')).openSongSheet(room, 1);
  await holdMic(room).catch(showRequestError);
  // `holdMic` may end without a seat, so agreement is reported only when one is really held.
  if (room.seats.mine.peek()) await tellAgreed(room.id, UserAgreeInviteType.AUTO);
}
