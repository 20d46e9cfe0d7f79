import { subscribeEvent } from '#core/events';
import { logInfo, logWarn } from '#core/log';
import { openPage, openPages, popUntilRoute, routeStackContains } from '#core/pages';
import { subscribePush, whenHeard } from '#core/push';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { currentUserId, sessionScope, signingOut } from '#core/session';
import { sessionIdOf, toChatByUid, userPeer } from '#features/chat';
import { wantsKind } from '#features/notices/wanted';
import { currentRoom } from '#features/room';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { lacksSound } from '#platform/audio-room/lacksSound';
import { isForeground } from '#platform/foreground';
import { tabTexts } from '#platform/localTexts';
import { showPlayingNotice } from '#platform/playingNotice';
import { showSystemNotice } from '#platform/systemNotice';
import {
  OneVOneChangeType as Change,
  type OneVOneChatInfo,
  OvoRecommendNotifyMessageSchema,
  OneVOneChatStatus as Status,
} from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { leaveInPeaceWhile, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { requestPermission } from '#ui/permissions';
import { avatarUrl } from '#ui/pictures/addresses';
import { type Call, createCall } from './call';
import { leaveRoom, wouldLeaveRoom } from './callOrRoom';
import { currentCall } from './currentCall';
import { ringUntil } from './ringing';
import { askForCall, type CallKind, callServices } from './services';

/** Which call this tab takes part in: after a reload it goes on here, and not on the person's other devices. */
const HERE = 'call_in_this_tab';
/** The service gives a lost connection up after 30 seconds. */
const LOST_MS = 33_000;

/** Whom the person calls just now, and whether from a room: the answer is still on its way. */
let calling: { uid: bigint; isInRoom: boolean } | undefined;
/** The call that the person has just left: the service still has to say what it has cost and brought. */
let left = 0n;

const isHere = (id: bigint) => tabTexts.get(HERE) === String(id);

/** Why a call is over, for who didn't end it. */
const endings: { readonly [Ending in Change]?: PlainMessageKey } = {
  [Change.TYPE_END]: 'am_fix_translation_285',
  [Change.TYPE_REJECT_END]: 'am_fix_translation_279',
  [Change.TYPE_CANCEL_END]: 'am_fix_translation_282',
  [Change.TYPE_NO_ANSWER_END]: 'am_fix_translation_284',
  [Change.TYPE_HB_LOST_END]: 'call_lost',
  [Change.TYPE_COINS_END]: 'call_coins_ended',
};

/** Keeps the person's calls in step with the service: rings when somebody calls, and goes on after a reload. */
export function keepCalls(scope: Scope): void {
  subscribePush(
    OvoRecommendNotifyMessageSchema,
    ({ event }) => {
      if (event.case === 'chatInfo') hear(event.value);
      if (event.case === 'match') void import('./RecommendedUserCard').then(({ showRecommendedUser }) => showRecommendedUser(event.value));
      const call = currentCall.peek();
      if (event.case === 'chargeNotify' && call) call.timeTips.value = event.value.localizableString;
      if (event.case === 'ovoChatSendGift' && call) call.gift.value = event.value;
    },
    scope,
  );
  whenHeard(refresh, scope);
  subscribeEvent(signingOut, (waitFor) => waitFor(hangUpCall()), scope);
  leaveInPeaceWhile(() => currentCall.peek() !== undefined, scope);
}

/** Learns what was told while nobody listened. */
async function refresh(): Promise<void> {
  const call = currentCall.peek();
  try {
    const info = await askForCall();
    if (info) hear(info);
    // One that began meanwhile is newer than this answer.
    else if (call && call === currentCall.peek()) finish(call, call.state.peek() === 'calling' ? Change.TYPE_END : Change.TYPE_CANCEL_END);
  } catch (error) {
    logWarn('call', 'video 1v1 _restoreStatus error resp: ', error);
  }
}

function hear(info: OneVOneChatInfo): void {
  const { recordId, chatStatus, changeType, inviteUser, acceptUser } = info;
  const isOver = chatStatus === Status.CHATSTATUS_END;
  const call = currentCall.peek();
  if (call?.id === recordId) {
    if (chatStatus < call.info.peek().chatStatus) return; // a late push must not undo a newer answer
    const isAnsweredElsewhere = chatStatus === Status.CHATSTATUS_RUNNING && call.state.peek() === 'isInvited' && !isHere(recordId);
    const haveBothCalled = calling?.uid === call.peer.uid;
    if (isOver) finish(call, changeType, info);
    else if (isAnsweredElsewhere && !haveBothCalled) {
      forget(call);
      void talkElsewhere();
    } else {
      call.info.value = info;
      if (isAnsweredElsewhere) takePart(call);
    }
    return;
  }
  if (isOver && recordId === left) showResult(info);
  if (call || isOver) return;
  const other = inviteUser?.user?.uid === currentUserId.peek() ? acceptUser : inviteUser;
  const rings = other === inviteUser && chatStatus === Status.CHATSTATUS_DEFAULT;
  if (rings || isHere(recordId) || (calling && calling.uid === other?.user?.uid)) begin(info, rings);
  else void talkElsewhere();
}

async function talkElsewhere(): Promise<void> {
  if (currentRoom.peek()) showLocalizedToast('call_is_open');
  await leaveRoom();
}

function begin(info: OneVOneChatInfo, rings: boolean): void {
  const scope = sessionScope().child(`call ${info.recordId}`);
  const call = createCall(info, scope, () => finish(call, Change.TYPE_END));
  scope.own(() => {
    if (currentCall.peek() === call) currentCall.value = undefined;
  });
  currentCall.value = call;
  logInfo('call', `${call.state.peek()} ${call.id}`);
  if (rings) {
    const ringing = scope.child('ringing');
    ringUntil(ringing);
    tellElsewhere(call);
    watch(scope, () => {
      if (call.state.value !== 'isInvited') ringing.end();
    });
  } else takePart(call);
  watch(scope, () => {
    if (call.state.value !== 'calling') return undefined;
    return showPlayingNotice({
      title: lookupMessage('channel_1v1_system_title', { name: call.peer.name }),
      text: lookupMessage('channel_1v1_system_content'),
      picture: avatarUrl('user', call.peer.uid, ''),
      onHangUp: () => void hangUpCall(),
    });
  });
  watch(scope, () => {
    if (call.state.value !== 'calling' || call.media.state.value === 'connected') return undefined;
    return setScopedTimeout(scope, () => finish(call, Change.TYPE_HB_LOST_END), LOST_MS);
  });
}

/** Who looks elsewhere reads that somebody calls; when they miss it, the news of that takes its place. */
function tellElsewhere({ kind, peer }: Call): void {
  if (isForeground.peek() || !wantsKind('all')) return;
  const session = sessionIdOf(userPeer(peer.uid));
  void showSystemNotice({
    title: peer.name,
    body: lookupMessage(kind === 'video' ? 'call_video' : 'being_invite_1v1_text'),
    icon: avatarUrl('user', peer.uid, ''),
    tag: session,
    link: `chat?session=${session}`,
  });
}

/** From here on the person speaks, and is seen. */
function takePart(call: Call): void {
  tabTexts.set(HERE, String(call.id));
  call.media.begin();
  void showCall(call);
}

async function showCall({ id, kind, peer: { uid } }: Call): Promise<void> {
  // The service takes who calls out of their room, perhaps before it tells of the call.
  if (currentRoom.peek() || calling?.isInRoom) {
    await leaveRoom();
    // With the room went what lay over it, also the conversation in which the call began.
    if (!routeStackContains('chat')) void toChatByUid(uid);
  }
  if (kind === 'video') await openVideoCall(id, uid);
}

function forget(call: Call): void {
  if (isHere(call.id)) tabTexts.remove(HERE);
  call.scope.end();
}

/** The call is over, and somebody else has ended it. */
function finish(call: Call, ending: Change, info?: OneVOneChatInfo): void {
  if (call.scope.ended) return;
  const wasTalking = call.state.peek() === 'calling';
  const missed = ending === Change.TYPE_NO_ANSWER_END && !call.isCaller;
  forget(call);
  const text = missed ? 'call_missed' : endings[ending];
  if (text && !(ending === Change.TYPE_REJECT_END && !call.isCaller)) showLocalizedToast(text);
  if (wasTalking && info) showResult(info);
}

/** What a paid or proposed call with pictures has cost and brought. Friends read in their chat how long they have talked. */
function showResult(info: OneVOneChatInfo): void {
  left = 0n;
  openPages
    .peek()
    .find(({ name }) => name === 'channel_video_1v1')
    ?.close();
  if (info.hasPictures && (info.price || info.rewardTips.length)) void openPage('video_1v1_finish_page', { data: info });
}

/** Shows the page of a video call. */
export async function openVideoCall(recordId: bigint, uid: bigint): Promise<void> {
  logInfo('Video1v1Page', `video 1v1 toVideoCall recordId:${recordId} uid:${uid}`);
  if (routeStackContains('channel_video_1v1')) popUntilRoute('channel_video_1v1');
  else await openPage('channel_video_1v1', { video_1v1_record_id: recordId, uid });
}

/** A call and a room exclude each other. True when there is no call, or the person would end it for the room. */
export async function confirmLeaveCallForRoom(): Promise<boolean> {
  if (!currentCall.peek()) return true;
  const title = lookupMessage('has_1v1_not_to_channel_dialog_title');
  if (!(await showTwoButtonDialog({ title, message: lookupMessage('has_1v1_not_to_channel_dialog_desc') }))) return false;
  void hangUpCall();
  return true;
}

const mayBeHeard = async (kind: CallKind): Promise<boolean> =>
  (await requestPermission('microphone')) && (kind !== 'video' || (await requestPermission('camera')));

/** Calls somebody who takes this price a minute. `offer` names the service's own proposal to call them. */
export async function startCall(uid: bigint, kind: CallKind, price = 0, offer = 0n): Promise<void> {
  if (lacksSound) return showLocalizedToast('live_sound_missing');
  const open = currentCall.peek();
  if (open) return open.peer.uid === uid && open.state.peek() === 'isInvited' ? acceptCall() : showLocalizedToast('call_is_open');
  if (calling || !(await wouldLeaveRoom()) || !(await mayBeHeard(kind))) return;
  calling = { uid, isInRoom: Boolean(currentRoom.peek()) };
  try {
    await callServices[kind].invite(uid, price, offer);
    const begun = currentCall.peek();
    if (!begun)
      await refresh(); // the service has told of it already, as a rule
    else if (begun.peer.uid === uid && begun.state.peek() === 'isInvited') takePart(begun); // the two have called each other
  } catch (error) {
    showRequestError(error);
  } finally {
    calling = undefined;
  }
}

/** Answers the call that rings. */
export async function acceptCall(): Promise<void> {
  const call = currentCall.peek();
  if (call?.state.peek() !== 'isInvited') return;
  if (lacksSound) return showLocalizedToast('live_sound_missing');
  if (!(await wouldLeaveRoom(call)) || !(await mayBeHeard(call.kind)) || call.scope.ended) return;
  takePart(call);
  try {
    await callServices[call.kind].accept(call.id);
    // The service has told of it already, as a rule.
    if (call.state.peek() !== 'isInvited') return;
    const startTime = BigInt(Math.floor(correctedNow() / 1000));
    call.info.value = { ...call.info.peek(), chatStatus: Status.CHATSTATUS_RUNNING, startTime };
  } catch (error) {
    forget(call);
    showRequestError(error);
  }
}

/** Refuses the call that rings, takes back the own one, or hangs up. It is quiet at once. */
export async function hangUpCall(): Promise<void> {
  const call = currentCall.peek();
  if (!call) return;
  const { id, kind } = call;
  const isInvited = call.state.peek() === 'isInvited';
  left = call.seconds.peek() ? id : 0n;
  forget(call);
  logInfo('call', '_finishCalling, source hangup');
  const told = isInvited ? callServices[kind].reject(id) : callServices[kind].cancel(id);
  await told.catch((error) => logWarn('call', 'the service could not be told of the end', error));
}
