/*
 * Turns a row of the call table into what people are told of it. While a call lives, callInfo,
 * payCallInfo and voiceChatInfo describe it in the shapes of three protocols, and all of them read
 * its state from the same two columns: ended_at decides first, then answered_at. Once it is over,
 * noteInChat writes its outcome into the chat of the two, after any explanation of the ending and
 * the note of a first video call. Nothing here changes the call itself, so the row passed in has
 * to be up to date.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { CallType, CallVideoRecordPeerStatus as Outcome } from '#proto/messenger/basic_contents_pb';
import { OfficialChatMessageOfficialType as Official } from '#proto/messenger/notices_pb';
import {
  OneVOneChangeType as Change,
  OneVOneCameraStatus,
  type OneVOneChatInfoSchema,
  OneVOneChatStatus,
  OneVOneMicStatus,
} from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { type PayCallInfoSchema, PayCallStatus } from '#proto/messenger/paycall/paycall_pb';
import { type VoiceChatInfoSchema, VoiceChatStatus } from '#proto/messenger/voicechat/voicechat_pb';
import type { Service } from '#server/base/service';
import { type End, sendMessage, user } from '#server/chat/messages';
import { profilePhotosOf } from '#server/profile/album';
import { userInfoOf } from '#server/profile/people';
import { type Call, otherThan } from './call';
import { incomeOf, incomeOfMinute } from './minutes';
import { hasEarnedGift, promisedGift } from './promise';

/**
 * Null becomes 0, and parts of a second are dropped: 1999n gives 1n.
 */
const seconds = (ms: bigint | null) => (ms ?? 0n) / 1000n;
/**
 * Here null stays absent instead of becoming 0. 1500n gives 1 second and 500,000,000 nanos.
 */
const timestamp = (ms: bigint | null) => (ms ? { seconds: ms / 1000n, nanos: Number(ms % 1000n) * 1e6 } : undefined);

/** Where the sound and the pictures of a call are. */
const callPlace = (id: bigint): string => `call_${id}`;
/**
 * All three descriptions take their channel from here, so both sides meet in the same place
 * whichever of them they read.
 */
const rtcInfoOf = ({ id }: Call) => ({ channelId: callPlace(id), provider: { case: 'trtc' as const, value: {} } });

/**
 * The half minute in this text is LONG_ENOUGH_MS in promise.ts; the two have to change together.
 */
const halfAMinute = { namespace: 'app', id: 'call_promised_gift', defaultValue: 'Talk for half a minute and get a gift' };
const eachMinute = { namespace: 'app', id: 'call_each_minute', defaultValue: 'Each minute' };

/** A call as both sides are told of it. */
export function callInfo(service: Service, call: Call, changeType: Change): MessageInitShape<typeof OneVOneChatInfoSchema> {
  const { caller, callee, payer, promised, answered_at, ended_at } = call;
  const hasPictures = Boolean(call.has_pictures);
  // In a paid call the anchor is the one who doesn't pay. In a free one it is the callee, and only
  // if a gift is promised; a free call between friends has no anchor.
  const side = (uid: bigint) => ({
    user: userInfoOf(service, uid),
    micStatus: OneVOneMicStatus.NORMAL,
    cameraStatus: hasPictures ? OneVOneCameraStatus.CAMERA_NORMAL : OneVOneCameraStatus.CAMERA_STATUS_UNDEFINED,
    isAnchor: payer === null ? promised !== null && uid === callee : uid !== payer,
  });
  // Undefined when there is no anchor, and then no pictures are sent at the end either.
  const [host] = [callee, caller].filter((uid) => side(uid).isAnchor);
  const running = answered_at ? OneVOneChatStatus.CHATSTATUS_RUNNING : OneVOneChatStatus.CHATSTATUS_DEFAULT;
  // An end outweighs an answer, so a call that was never answered is also shown as ended.
  // diamondFen counts hundredths: at a price of 7 a minute brings floor(5.6) = 5, so three paid
  // minutes give 15, sent as 1500. That includes the minute still running, whose income is only
  // moved later. The reward appears once the gift is earned, even during the call, while
  // rewardTips name it from the start.
  return {
    recordId: call.id,
    chatStatus: ended_at ? OneVOneChatStatus.CHATSTATUS_END : running,
    inviteUser: side(caller),
    acceptUser: side(callee),
    rtcInfo: rtcInfoOf(call),
    startTime: seconds(answered_at),
    endTime: seconds(ended_at),
    changeType,
    diamondFen: BigInt(incomeOf(call)) * 100n,
    hasPictures,
    price: Number(call.price),
    payer: payer ?? 0n,
    income: incomeOfMinute(call.price),
    pictures: ended_at && host ? profilePhotosOf(service, host, otherThan(call, host)) : [],
    reward: hasEarnedGift(call) ? promisedGift(promised!) : undefined,
    rewardTips: [
      ...(payer ? [{ localizableString: eachMinute, reward: { amount: BigInt(incomeOfMinute(call.price)) } }] : []),
      ...(promised ? [{ localizableString: halfAMinute, reward: promisedGift(promised) }] : []),
    ],
    paidUntil: seconds(call.paid_until),
  };
}

/**
 * The caller comes first; payCallInfo and voiceChatInfo rely on this order when they take the pair
 * apart.
 */
const usersOf = (service: Service, { caller, callee }: Call) => [userInfoOf(service, caller), userInfoOf(service, callee)] as const;

/**
 * The same row as in callInfo, but without money or gifts, and with times that are absent until
 * they are known.
 */
export function payCallInfo(service: Service, call: Call): MessageInitShape<typeof PayCallInfoSchema> {
  const [requestUser, respondUser] = usersOf(service, call);
  const open = call.answered_at ? PayCallStatus.PAY_CALL_STATUS_RUNNING : PayCallStatus.PAY_CALL_STATUS_REQUEST;
  return {
    orderId: call.id,
    payCallStatus: call.ended_at ? PayCallStatus.PAY_CALL_STATUS_END : open,
    requestUser,
    respondUser,
    rtcInfo: rtcInfoOf(call),
    startTime: timestamp(call.answered_at),
    endTime: timestamp(call.ended_at),
  };
}

export function voiceChatInfo(service: Service, call: Call): MessageInitShape<typeof VoiceChatInfoSchema> {
  const [inviteUser, acceptUser] = usersOf(service, call);
  // Before an answer the call counts as an invitation; an end overrides both values.
  const open = call.answered_at ? VoiceChatStatus.VOICECHATSTATUS_RUNNING : VoiceChatStatus.VOICECHATSTATUS_INVITE;
  return {
    voiceChatStatus: call.ended_at ? VoiceChatStatus.VOICECHATSTATUS_END : open,
    inviteUser,
    acceptUser,
    rtcInfo: rtcInfoOf(call),
    startTime: timestamp(call.answered_at),
    endTime: timestamp(call.ended_at),
  };
}

/** How a call that nobody answered ended for the caller, and for who was called. */
const unanswered: { readonly [Ending in Change]?: readonly [Outcome, Outcome] } = {
  [Change.TYPE_CANCEL_END]: [Outcome.STATUS_CANCELED, Outcome.STATUS_OTHER_PARTY_CANCELLED],
  [Change.TYPE_REJECT_END]: [Outcome.STATUS_OTHER_PARTY_HAS_HUNG_UP, Outcome.STATUS_HUNG_UP],
  [Change.TYPE_NO_ANSWER_END]: [Outcome.STATUS_OTHER_PARTY_DID_NOT_ANSWER, Outcome.STATUS_NOT_CONNECTED],
};

/**
 * Says why a call ended that nobody wanted to end, with what can be done about it, to who has paid, or to both; and what
 * it has brought to who was paid.
 */
function explainEnding(service: Service, call: Call): void {
  // The ending comes from the database as a bigint, hence the Number() before it is compared with
  // the enum.
  const { caller, callee, payer, answered_at, ending } = call;
  const text = (id: string, defaultValue: string, args: Record<string, string> = {}) =>
    ({ case: 'text', value: { namespace: 'app', id, defaultValue, arguments: { case: 'namedArguments', value: { args } } } }) as const;
  // Without owners the message is for both sides; with them, only for those named. It is marked as
  // read, so that an explanation doesn't look like a missed message.
  const tell = (officialType: Official, body: ReturnType<typeof text>, owners?: readonly End[]) =>
    sendMessage(service, {
      sender: user(caller),
      receiver: user(callee),
      owners,
      isRead: true,
      payload: { content: { case: 'officialChatMessage', value: { officialType, body } } },
    });
  if (payer && Number(ending) === Change.TYPE_COINS_END)
    tell(Official.TYPE_PAY_CALL_BALANCE_NOT_ENOUGH, text('call_coins_ended', 'The call ended with the last paid minute'), [user(payer)]);
  // Both are told, in free calls too, but not if the call was never answered, for then there was
  // no connection to lose.
  if (answered_at && Number(ending) === Change.TYPE_HB_LOST_END)
    tell(Official.TYPE_PAY_CALL_ERROR, text('call_lost', 'The connection was lost'));
  // Counts paid_minutes as the row has it. settle may take the last minute back, so the row must
  // be read after that, or the sum told is a minute too high. Nothing is said of an income of 0,
  // as at a price of 1, where 80 percent is rounded down.
  const income = payer ? incomeOf(call) : 0;
  if (income) {
    const earned = text('call_income', '{count} blue diamonds have been added to your account', { count: `${income}` });
    tell(Official.TYPE_PAY_CALL, earned, [user(otherThan(call, payer!))]);
  }
}

/** The first time that two people see each other is something to remember. */
function rememberFirstSight(service: Service, { id, caller, callee, has_pictures, talked_ms }: Call): void {
  // A video call in which the two never talked shows nobody to anybody, so it neither gets the
  // note nor uses up the first time.
  if (!has_pictures || !talked_ms) return;
  // Looks in both directions, since it doesn't matter who called whom. The call itself is left
  // out, or it would count as its own predecessor.
  const before = service.database.get(
    'SELECT 1 FROM call WHERE id <> ?1 AND has_pictures AND talked_ms AND ((caller = ?2 AND callee = ?3) OR (caller = ?3 AND callee = ?2))',
    [id, caller, callee],
  );
  if (before) return;
  const text = { namespace: 'app', id: 'call_first_video', defaultValue: 'You saw each other for the first time' };
  const payload = { content: { case: 'ovoChat', value: { text, isCard: true } } } as const;
  sendMessage(service, { sender: user(caller), receiver: user(callee), isRead: true, payload });
}

/** Leaves a note of the call between the messages of the two. Only who has missed it has something to read. */
export function noteInChat(service: Service, call: Call): void {
  const { caller, callee } = call;
  explainEnding(service, call);
  rememberFirstSight(service, call);
  // Answered, but without any time together: for both sides the connection failed.
  const failed = call.talked_ms ? undefined : ([Outcome.STATUS_NOT_CONNECTED, Outcome.STATUS_NOT_CONNECTED] as const);
  // An answered call takes the failure above, if there is one; an unanswered one is looked up by
  // its ending. What matches neither is OK for both. After a rejection, for instance, the caller
  // reads that the other party has hung up, and the callee that they have hung up themselves.
  const [own, others] = (call.answered_at ? failed : unanswered[Number(call.ending) as Change]) ?? [Outcome.STATUS_OK, Outcome.STATUS_OK];
  // Both ends of the duration are cut to whole seconds before subtracting: answered at 1900 ms and
  // ended at 3100 ms gives 3 - 1 = 2. Without an answer the end is subtracted from itself, which
  // gives 0.
  const about = {
    callStartedAt: String(seconds(call.answered_at ?? call.invited_at)),
    // As the clock in the call has shown it
    callDuration: { seconds: seconds(call.ended_at) - seconds(call.answered_at ?? call.ended_at) },
    callType: call.has_pictures ? CallType.CALL_TYPE_VIDEO : CallType.CALL_TYPE_VOICE,
  };
  // Who rejects a call has seen it, so only one that was cancelled or ran out stays unread.
  const isMissed = !call.answered_at && Number(call.ending) !== Change.TYPE_REJECT_END;
  // One message carries both views of the call, with the ids swapped and each side's own status,
  // so each can be shown its own.
  sendMessage(service, {
    sender: user(caller),
    receiver: user(callee),
    isRead: !isMissed,
    payload: {
      content: {
        case: 'callRecord',
        value: {
          sender: { id: caller, toId: callee, status: own, ...about },
          receiver: { id: callee, toId: caller, status: others, ...about },
        },
      },
    },
  });
}
