import { signal, untracked } from '@preact/signals';
import { defineEvent, postEvent, removeStickyEvent, subscribeEvent } from '#core/events';
import { roomCorrected, roomPresence, seatVersionHeard } from '#core/heartbeat';
import { logInfo, logWarn } from '#core/log';
import { routeStackContains } from '#core/pages/stack';
import { catchUp } from '#core/push';
import { isAnswerLost, ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { currentUserId, sessionScope, signingOut } from '#core/session';
import { setSharedValues } from '#core/tracking/track';
import { lookupMessage } from '#l10n';
import { whenIdle } from '#platform/idle';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelAdminRole, type ChannelType } from '#proto/core/enums_pb';
import { Heartbeat } from '#proto/heartbeat/heartbeat_pb';
import { tellSetback } from '#ui/overlay/dialogs';
import { showLocalizedToast, showRequestError } from '#ui/overlay/toast';
import { currentRoom, currentRoomId } from '../currentRoom';
import { joinTypeOf, sourceName } from '../ground/sources';
import { createRoom, type Room } from '../room';
import { autoHoldMicOnJoin } from '../seats/holdMic';
import { measureSpokenTime } from '../seats/microphone/spokenTime';
import { rememberRoom } from './lastRoom';
import { watchResults } from './results';

const roomJoined = defineEvent<{ roomId: bigint }>('ChannelJoinedEvent', { sticky: true });
const roomLeft = defineEvent<{ roomId: bigint; type: ChannelType; leftByUser: boolean }>('ChannelLeftEvent', { sticky: true });

export interface JoinRequest {
  channelId: bigint;
  /** The number that people tell each other, when the id isn't known. */
  displayId?: bigint;
  password?: string;
  /** Which screen or path leads into the room: see `sources.ts`. */
  source?: number;
  /** A key that came with an invitation. */
  shortLivedToken?: string;
  inviterUid?: bigint;
  followUid?: bigint;
  fromFunction?: string;
  /** What the list said of the room in which it was tapped */
  reportExtraInfo?: { numExtra: Record<string, bigint> };
}

const LONGEST_FROM_FUNCTION = 25;
const WELCOMED_AFTER_MS = 2_000;
/** What everybody else is told in its place */
const HIDDEN_PASSWORD = '****';

let entrances = 0;
/** Where the service has let the person in, until they see it */
let unseen = 0n;

let lastTry: Promise<unknown> = Promise.resolve();

/** Enters a room, out of the one before. A locked room refuses with the reason "CHANNEL_LOCKED". */
export function joinChannel(request: JoinRequest): Promise<Room> {
  const entering = enter(request);
  lastTry = entering.catch(() => {});
  return entering;
}

async function enter(request: JoinRequest): Promise<Room> {
  const { source = 0, followUid, fromFunction, ...rest } = request;
  const session = sessionScope();
  const entrance = ++entrances;
  currentRoom.peek()?.gifts.combo.flush(); // what was pressed for counts, and can only be given from within
  const entering = unaryCall(Channel.method.quickJoinChannel, {
    ...rest,
    followUid,
    type: joinTypeOf(source),
    fromFunction: fromFunction && fromFunction.length <= LONGEST_FROM_FUNCTION ? fromFunction : sourceName(source),
  });
  // People look for the seats first. The service answers in turn, so they can be asked for in the same breath.
  const { channelId } = request;
  const seats = channelId ? unaryCall(Channel.method.getMicList, { channelId }, { silent: true }).catch(() => undefined) : undefined;
  const answer = await entering.catch((error) => {
    // Who turned here from another entrance and is refused must not stay in a room that they don't see.
    if (unseen && entrance === entrances)
      void unaryCall(Channel.method.leaveChannel, { channelId: unseen }, { silent: true }).catch(() => {});
    throw error;
  });
  unseen = answer.channelId;
  const firstSeats = (await Promise.race([seats, whenIdle()])) ?? undefined;
  if (session.ended || entrance !== entrances) throw new Error('signed out, or went to another room meanwhile');
  unseen = 0n;
  forget(true);

  const scope = session.child(`room ${answer.channelId}`);
  const joined = signal(answer);
  const room = createRoom({ source, followUid, joined, firstSeats }, scope);
  scope.own(() => {
    if (currentRoom.peek() === room) currentRoom.value = undefined;
  });
  stayKnown(room, request);
  rememberRoom(room);
  room.on('channelOnlineEvent', ({ event }) => {
    const isMe = (event.case === 'leave' || event.case === 'kick') && event.value.uid === currentUserId.peek();
    if (!isMe) return;
    leaveByService(room, event.case === 'kick' ? 'kick push' : 'leave push');
    if (event.case === 'kick') tellKick(session);
    else void explainLeave(room.id).catch(() => {});
  });
  const enterAgain = async () => {
    await lastTry; // who is on the way into another room must not be called back
    if (scope.ended) return;
    joined.value = await unaryCall(Channel.method.quickJoinChannel, { channelId: room.id }, { silent: true, signal: scope.signal });
  };
  room.whenHeard(enterAgain);
  room.on('channelBackground', () => void enterAgain().catch(() => {})); // perhaps it is another kind of room now
  watch(scope, () => {
    // Only who looks after the room is told its password, and only when they ask.
    if (room.roles.isManager.value && room.info.password.value === HIDDEN_PASSWORD) void enterAgain().catch(() => {});
  });
  currentRoom.value = room;
  if (!firstSeats) void room.seats.refresh();
  watch(scope, () => {
    if (room.seats.isLoaded.value) untracked(() => void autoHoldMicOnJoin(room));
  });
  watchResults(room);
  void whenIdle().then(() => catchUp(() => watchFurther(room), scope));
  if (room.info.has('hire')) {
    const welcome = () => import('../seats/takeOrderSeat').then(({ welcomeCustomer }) => welcomeCustomer(room)).catch(() => {}); // tomorrow, then
    setScopedTimeout(room.scope, () => void welcome(), WELCOMED_AFTER_MS);
  }
  removeStickyEvent(roomLeft);
  postEvent(roomJoined, { roomId: room.id });
  return room;
}

/** What can wait until the room is drawn. */
async function watchFurther(room: Room) {
  if (room.scope.ended) return;
  const [{ watchInvitations }, { watchAnnouncements }, { watchGuides }, { showRoomOnDevice }] = await Promise.all([
    import('../seats/managing/invitations'),
    import('../announcements'),
    import('../guides/guides'),
    import('./deviceNotice'),
  ]);
  if (room.scope.ended) return;
  showRoomOnDevice(room);
  watchInvitations(room);
  watchAnnouncements(room);
  watchGuides(room);
}

/** Tells the service where the person is, and follows it when it knows better. */
function stayKnown(room: Room, request: JoinRequest) {
  const takeSpokenMs = measureSpokenTime(room.sound.levelOf(currentUserId.peek()), room.scope);
  watch(room.scope, () => {
    const { id = '', name = '', singer = '', playerUid } = room.music.playing.value ?? {};
    const music = playerUid === currentUserId.peek() ? { musicId: id, name, author: singer } : undefined;
    roomPresence.value = { channelId: room.id, micId: room.seats.mine.value?.micId, takeSpokenMs, music };
  });
  room.scope.own(() => {
    roomPresence.value = undefined;
  });
  watch(room.scope, () => {
    const { displayId, type, tabId, onlineCount } = room.info;
    setSharedValues({
      room_id: Number(room.id),
      room_type: type,
      display_room_id: Number(displayId),
      category_id: tabId.value,
      is_room_owner: Number(room.roles.isOwner.value),
      room_role_type: ChannelAdminRole[room.roles.mine.value].toLowerCase(),
      ...(onlineCount.value && { room_users_cnt: onlineCount.value }),
    });
  });
  room.scope.own(() => setSharedValues({}));
  subscribeEvent(signingOut, (waitFor) => waitFor(leaveChannel()), room.scope);
  subscribeEvent(seatVersionHeard, room.seats.expectVersion, room.scope);
  subscribeEvent(
    roomCorrected,
    (channelId) => {
      // In another room, then on another device. In none: the connection was lost for too long.
      if (channelId) {
        leaveByService(room, 'ChannelCorrectEvent');
        showLocalizedToast('channel_other_device_toast');
      } else {
        const wasSeated = room.seats.mine.peek() !== undefined;
        joinChannel(request).then(
          (next) => (wasSeated ? tellLostSeat(next) : undefined),
          (error) => stayOut(room, error),
        );
      }
    },
    room.scope,
  );
}

/** Who was away for too long may find somebody else on their seat. Where people play, they get another one by themselves. */
async function tellLostSeat({ info, seats }: Room): Promise<void> {
  await seats.refresh();
  if (!seats.mine.peek() && !info.has('players')) showLocalizedToast('channel_self_be_remove_from_mic');
}

/**
 * The service didn't let the person back in. Where no answer came, or a phone that slept had still to renew its sign-in, the
 * next heartbeat leads to another try; and where there was another try meanwhile, that one counts.
 */
function stayOut(room: Room, error: unknown) {
  if (!(error instanceof ServiceError) || isAnswerLost(error) || error.code === StatusCode.unauthenticated) return;
  leaveByService(room, 'ChannelCorrectEvent');
  showRequestError(error);
}

/** With the room's page goes what lies over it, so the person hears of it once they are out. */
function tellKick(session: Scope): void {
  const leaving = session.child('put out of the room');
  watch(leaving, () => {
    if (routeStackContains('channel_live') && !currentRoomId.value) return;
    queueMicrotask(leaving.end);
    void tellSetback(lookupMessage('channel_self_be_kick_toast'));
  });
}

/** Says so when the person has left the room for one that they entered on another device. */
async function explainLeave(left: bigint): Promise<void> {
  await lastTry; // perhaps this device is on its way there
  const heartbeat = { case: 'channelOnline', value: { channelId: currentRoomId.peek() || left } } as const;
  const { answer } = await unaryCall(Heartbeat.method.keepHeartbeat, { heartbeat }, { silent: true });
  if (answer.case === 'correctChannelStatus' && answer.value.channelId) showLocalizedToast('channel_other_device_toast');
}

/** Ends all that lives with the present room, the sound first of all. */
function forget(leftByUser: boolean) {
  const room = currentRoom.peek();
  if (!room) return;
  room.scope.end();
  removeStickyEvent(roomJoined);
  postEvent(roomLeft, { roomId: room.id, type: room.info.type, leftByUser });
}

/** Leaves the present room. It is quiet at once, whether or not the service can be reached. */
export async function leaveChannel(): Promise<void> {
  const room = currentRoom.peek();
  if (!room) return;
  room.gifts.combo.flush(); // what was pressed for counts, and can only be given from within
  const told = unaryCall(Channel.method.leaveChannel, { channelId: room.id }, { silent: true });
  forget(true);
  await told.catch((error) => logWarn('channel_live_manager', 'the service could not be told of the leave', error));
}

/** The service has taken the person out of the room. */
function leaveByService(room: Room, reason: string): void {
  if (currentRoom.peek() !== room) return;
  logInfo('channel_live_manager', `leave channel by ${reason} `);
  forget(false);
}
