/*
 * Serves the game invitation calls: people or groups are called into a room, or somebody is asked
 * to play before there is a room. An invitation has no table here; it lives as the content of a
 * chat message, which the sending handlers build and `sendMessage` stores. `openInvitation` reads
 * that content back, checks that it still waits, and hands out `answer`, which rewrites it with a
 * new status. A missing `channelId` marks a question without a room, and `answerInvitation` then
 * finds one through `meetingPlace` on a yes. Repeats are recognised by device text, client id and
 * time slot together.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { type ChannelShareBase, GameInvite, type ImBase, ImBaseSource, OpType } from '#proto/game/invite/invite_pb';
import { GameInviteMessageSource, GameInviteMessageStatus as Status } from '#proto/messenger/invitations_pb';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { ImGameInviteEventStatus, ImNotifyMessageSchema } from '#proto/messenger/notify_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { announceMessage } from '#server/chat/announcing';
import { invitationInto } from '#server/chat/invitations';
import { changeContent, type End, messageOf, sendMessage, user } from '#server/chat/messages';
import { receiverOf } from '#server/chat/sending';
import { roomTabOf } from '#server/configuration/tabs';
import { blocks, follows, isBlockBetween } from '#server/contacts/follows';
import { ownRoomOf, switchTab, usualNameOf } from '#server/home/ownRoom';
import { coverUrl, pictureUrl } from '#server/pictures/pictures';
import { needPerson } from '#server/profile/people';
import { gameOf } from '#server/profile/tagCollections';
import { expectFriends } from '#server/room/life/visits';
import { endTeamInvite, joinTeam } from '#server/room/outsideGame/teamInvites';
import { peopleIn } from '#server/room/presence';
import { needPresence } from '#server/room/rights';
import { createRoom, roomOf } from '#server/room/rooms';
import { openSeats } from '#server/room/seatOperations';

const MINUTE_MS = 60_000;
/** How long one can follow a call into a room */
const OPEN_SECONDS = 600;
/** How long one can say yes to a game for which there is no room yet */
const ASKED_SECONDS = 60;
/**
 * Length of the slot in which a repeated question counts as the same. It is shorter than
 * `ASKED_SECONDS`, so somebody can ask again while the earlier question is still open.
 */
const ASKED_AGAIN_MS = 15_000;
/**
 * Entries beyond this are dropped without an error, and the cut is made on the raw list, before
 * duplicates are removed.
 */
const MOST_AT_ONCE = 50;
/**
 * Limit for people and groups taken together.
 */
const MOST_CALLED = 99;

/** What an invitation tells of a room and of what is played there. */
function invitationTo(service: Service, channelId: bigint, source: GameInviteMessageSource) {
  const room = roomOf(service, channelId);
  // May be undefined for a tab that isn't configured; the icon is then left out and the name is
  // empty.
  const tab = roomTabOf(room.tab_id);
  // Whole seconds, since `openInvitation` adds `expireTime` to it, which is in seconds. At 90,500
  // ms this gives 90, and with 600 seconds the invitation stays open up to and including 690,000
  // ms.
  const createTime = BigInt(Math.floor(service.now() / 1000));
  const game = gameOf(room);
  return {
    channelId,
    channelName: room.name,
    channelOnlineCount: peopleIn(service, channelId),
    gameInviteStr: room.name,
    gameInviteIcon: tab && pictureUrl(tab.icon),
    createTime,
    currentSvrTime: createTime,
    expireTime: OPEN_SECONDS,
    status: Status.STATUS_NORMAL,
    tabId: room.tab_id,
    tabName: tab?.name ?? '',
    source,
    invitorGameTag: game ? { id: game } : undefined,
  };
}

/**
 * One refusal for a message that is missing, is of another kind or belongs to somebody else, so
 * the caller doesn't learn which. It only builds the error; callers throw it.
 */
const gone = () => refusal(Code.NotFound, 'INVITE_NOT_FOUND', 'This invitation isn’t there any more');

/** An invitation from one to the other, as long as it waits for an answer. */
function openInvitation(service: Service, messageId: bigint) {
  const message = messageOf(service, messageId);
  const { content } = message?.payload ?? {};
  // Only this content case can be answered or taken back. Shares into a channel and group
  // invitations end here.
  if (!message || content?.case !== 'gameInviteMessage') throw gone();
  const { createTime, expireTime, status } = content.value;
  const isOver = (Number(createTime) + expireTime) * 1000 < service.now();
  // Every answer and every withdrawal moves the status away from normal, so this check is what
  // lets an invitation be settled only once.
  if (status !== Status.STATUS_NORMAL || isOver) throw refusal(Code.FailedPrecondition, 'INVITE_EXPIRED', 'This invitation has run out');
  // Writes the whole content again with two fields replaced. Without a second argument the room
  // stays as it was. Callers run their own checks on `from` or `to` before using it.
  const answer = (next: Status, room = content.value.channelId) =>
    changeContent(service, messageId, { case: content.case, value: { ...content.value, status: next, channelId: room } });
  return { from: message.sender.id, to: message.receiver.id, value: content.value, answer };
}

/** Where two who want to play meet: the room of who has asked, made ready for the game. */
export function meetingPlace(service: Service, uid: bigint, tabId: number): bigint {
  const own = ownRoomOf(service, uid);
  const tab = roomTabOf(tabId);
  // A new room starts with the wanted tab, so nothing needs switching afterwards.
  if (!own) return createRoom(service, { ownerUid: uid, name: usualNameOf(service, uid), tabId });
  // The tab changes only while the room is empty, so people already there keep what they are
  // playing. In an occupied room, or with an unknown tab, the two meet under the old tab.
  if (tab && !peopleIn(service, own.id)) switchTab(service, own, tab, []);
  return own.id;
}

/** Says yes or no to an invitation. Gives back the room where the two meet. */
export function answerInvitation(service: Service, uid: bigint, messageId: bigint, accepts: boolean): bigint {
  // One transaction, so a room made for the meeting and the accepted status belong together, and
  // nothing comes between checking that the invitation is open and closing it.
  return service.database.transaction(() => {
    const { from, to, value, answer } = openInvitation(service, messageId);
    // Only the receiver answers; the sender has `closeInvite` for taking it back.
    if (to !== uid) throw gone();
    needPerson(service, from);
    if (isBlockBetween(service, from, uid)) throw refusal(Code.PermissionDenied, 'BLOCKED', 'This person doesn’t take messages from you');
    // A question from `ask` carries no room, so a yes picks one here. A no leaves it without a
    // room, and an invitation that named a room keeps that one either way.
    const channelId = accepts && !value.channelId ? meetingPlace(service, from, Number(value.tabId)) : value.channelId;
    answer(accepts ? Status.STATUS_ACCEPT : Status.STATUS_REFUSE, channelId);
    if (value.channelId) return channelId; // who was called into a room finds the way there
    const status = accepts ? ImGameInviteEventStatus.STATUS_ACCEPT : ImGameInviteEventStatus.STATUS_REJECT;
    const event = { initiatorUid: from, targetUid: uid, channelId, messageId, status };
    // Both are told, because the one who asked can't know the room before this moment either.
    for (const person of [from, uid])
      service.pushToUser(person, ImNotifyMessageSchema, { notice: { case: 'gameInviteEvent', value: event } });
    return channelId;
  });
}

export function routes(router: Router, service: Service) {
  type Invitation = ReturnType<typeof invitationTo>;
  const infoOf = (initiatorUid: bigint, { channelId, createTime, tabId }: Invitation) => ({
    inviteInfo: { initiatorUid, targetChannelId: channelId, createTime, expireTime: OPEN_SECONDS, tabId },
  });

  /** The same invitation within a minute is still one; to another game or room it is another. */
  function invite(uid: bigint, receiver: End, payload: MessageInitShape<typeof PayloadSchema>) {
    // Slots follow the clock and don't start at the first invitation: 119,999 ms falls in slot 1
    // and 120,000 ms in slot 2.
    const minute = BigInt(Math.floor(service.now() / MINUTE_MS));
    // The type takes the last decimal digit: receiver 42 with a type numbered 1 becomes 421. This
    // holds only while type numbers stay below 10.
    const clientId = receiver.id * 10n + BigInt(receiver.type); // a person and a group may have the same number
    // The contents sent through here differ in shape, and those without one of these fields count
    // as 0 for it. A group invitation has no `tabId`, so its room alone tells it apart.
    const { channelId = 0n, tabId = 0n } = (payload.content?.value ?? {}) as Partial<Invitation>;
    expectFriends(service, channelId);
    const { isNew } = sendMessage(service, {
      sender: user(uid),
      receiver,
      payload,
      device: `invitation ${channelId}/${tabId}`,
      clientId,
      clientTime: minute,
    });
    // A repeat isn't announced again, and groups get the message without an announcement.
    if (isNew && receiver.type === PeerType.USER) announceMessage(service, uid, receiver.id, payload, OPEN_SECONDS);
  }

  router.rpc(GameInvite.method.createGameInviteInChannel, ({ channelId, inviteFriendsUidList }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    const value = invitationTo(service, channelId, GameInviteMessageSource.SOURCE_FROM_CHANNEL_FRIEND);
    // Friends follow each other. Anybody else in the list, or a friend who has blocked the caller,
    // is skipped silently.
    const isFriend = (friend: bigint) => follows(service, friend, uid) && follows(service, uid, friend) && !blocks(service, friend, uid);
    // The cut comes before the filter: of 60 uids the last 10 are never looked at, even if some of
    // the first 50 aren't friends. The set keeps a uid listed twice from being called twice.
    for (const friend of new Set(inviteFriendsUidList.slice(0, MOST_AT_ONCE).filter(isFriend)))
      invite(uid, user(friend), { content: { case: 'gameInviteMessage', value } });
    return infoOf(uid, value);
  });

  /** Asks somebody to play. Only when they say yes there is a room for it. */
  function ask(uid: bigint, { targetUid, tabId }: ImBase) {
    const receiver = receiverOf(service, uid, { id: targetUid, type: PeerType.USER });
    const tab = roomTabOf(Number(tabId));
    if (!tab) throw refusal(Code.InvalidArgument, 'UNKNOWN_TAB', 'Please choose what the room is for');
    // There is no `channelId` on purpose of the answer: its absence is what sends
    // `answerInvitation` looking for a meeting place.
    const value = {
      createTime: BigInt(Math.floor(service.now() / 1000)),
      expireTime: ASKED_SECONDS,
      status: Status.STATUS_NORMAL,
      gameInviteIcon: coverUrl(tab.icon, tab.colours),
      tabId,
      tabName: tab.name,
      source: GameInviteMessageSource.SOURCE_FROM_IM,
    };
    // Quarter-minute slots: 44,999 ms gives 2 and 45,000 ms gives 3, so a question just after the
    // change is a new message.
    const clientTime = BigInt(Math.floor(service.now() / ASKED_AGAIN_MS));
    const payload = { content: { case: 'gameInviteMessage', value } } as const;
    // The plain uid is enough as client id because questions go only to people. The tab is in the
    // device text, so asking for another game in the same slot isn't taken for a repeat.
    const once = { device: `game ${tabId}`, clientId: receiver.id, clientTime };
    const { isNew } = sendMessage(service, { sender: user(uid), receiver, payload, ...once });
    if (isNew) announceMessage(service, uid, receiver.id, payload, ASKED_SECONDS);
    return { inviteInfo: { initiatorUid: uid, createTime: value.createTime, expireTime: ASKED_SECONDS, tabId } };
  }

  /** Calls many into the room where the person is. Who takes no messages from them is left out. */
  function callInto(uid: bigint, { channelId, inviteFriendsUidList, inviteGroupIdList }: ChannelShareBase) {
    // Built once, outside the loop, so a failure here ends the whole call instead of counting as
    // one receiver's refusal.
    const value = invitationInto(service, channelId, uid);
    const people = inviteFriendsUidList.map((id) => ({ id, type: PeerType.USER }));
    const groups = inviteGroupIdList.map((id) => ({ id, type: PeerType.GROUP }));
    let refused: unknown;
    let reached = 0;
    // People come first, so groups are the ones cut: with 95 people and 10 groups, only the first
    // 4 groups are called.
    for (const receiver of [...people, ...groups].slice(0, MOST_CALLED)) {
      try {
        invite(uid, receiverOf(service, uid, receiver), { content: { case: 'channelShareMessage', value } });
        reached++;
      } catch (error) {
        // Only the latest error is kept, and the loop goes on to the next receiver.
        refused = error;
      }
    }
    // Fails only if somebody refused and nobody was reached. An empty list has neither and
    // succeeds.
    if (refused && !reached) throw refused;
    return { inviteInfo: { initiatorUid: uid, targetChannelId: channelId, joinChannelToken: value.joinChannelToken } };
  }

  // Gives undefined for somebody who is in no room.
  const roomWhere = (uid: bigint) =>
    service.database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [uid])?.room_id;

  // From a conversation, into the person's own room
  router.rpc(GameInvite.method.createInvite, ({ place }, context) => {
    const uid = callerOf(context);
    if (place.case === 'channelShareBase') return callInto(uid, place.value);
    if (place.case === 'imBase' && place.value.source === ImBaseSource.SOURCE_FROM_IM) return ask(uid, place.value);
    const room = ownRoomOf(service, uid);
    // A request with no place at all is refused here too, with the same words. After this line
    // `place` is known to be `imBase`.
    if (place.case !== 'imBase' || !room) throw refusal(Code.FailedPrecondition, 'NO_ROOM', 'Please create a room first');
    const receiver = receiverOf(service, uid, { id: place.value.targetUid, type: PeerType.USER });
    const value = invitationTo(service, room.id, GameInviteMessageSource.SOURCE_FROM_IM_V2);
    // Comes after `receiverOf`, so a receiver who can't be written to leaves the seats untouched.
    openSeats(service, room.id, uid);
    invite(uid, receiver, { content: { case: 'gameInviteMessage', value } });
    return infoOf(uid, value);
  });
  router.rpc(GameInvite.method.disposeInvite, ({ op, messageId }, context) => {
    const here = roomWhere(callerOf(context));
    // A yes without a message id means the team of the room where the caller is now. Otherwise the
    // message decides, and any `op` other than accept counts as a no.
    if (!messageId && here && op === OpType.OP_TYPE_ACCEPT) joinTeam(service, here, callerOf(context));
    else answerInvitation(service, callerOf(context), messageId, op === OpType.OP_TYPE_ACCEPT);
    return {};
  });
  // Who has asked takes it back.
  router.rpc(GameInvite.method.closeInvite, ({ place }, context) => {
    // A team invitation belongs to a channel and not to a message, so it is ended without
    // `openInvitation`.
    if (place.case === 'channelBase') {
      endTeamInvite(service, place.value.channelId, callerOf(context));
      return {};
    }
    const { from, answer } = openInvitation(service, place.case === 'imBase' ? place.value.messageId : 0n);
    // The mirror of the check in `answerInvitation`: here only the sender may act.
    if (from !== callerOf(context)) throw gone();
    // The room stays in the content, but the changed status stops a later yes.
    answer(Status.STATUS_FAILURE);
    return {};
  });

  router.rpc(GameInvite.method.shareGameInviteToGroup, ({ targetGroupList }, context) => {
    const uid = callerOf(context);
    const room = ownRoomOf(service, uid);
    if (!room) throw refusal(Code.FailedPrecondition, 'NO_ROOM', 'Please create a room first');
    // Only these four fields go to a group. Time and status are left out, as a group invitation is
    // never answered through `openInvitation`.
    const { channelId, gameInviteIcon, gameInviteStr, tabName } = invitationTo(service, room.id, GameInviteMessageSource.SOURCE_FROM_IM_V2);
    // Unlike in `callInto`, a group that refuses ends the call, and the groups after it aren't
    // tried.
    for (const id of new Set(targetGroupList.slice(0, MOST_AT_ONCE))) {
      const value = { channelId, gameInviteIcon, gameInviteStr, tabName };
      invite(uid, receiverOf(service, uid, { id, type: PeerType.GROUP }), { content: { case: 'groupGameInviteMessage', value } });
    }
    return {};
  });
}
