/*
 * Translates the requests of three protocols into the same few operations on stored calls. An
 * invitation goes through `call` to `invite`, an answer through `respond` or straight to `hangUp`,
 * and the row that comes back is turned into the record its protocol expects. The two voice
 * protocols name no call and mean whichever is open for the person; the video protocol can send a
 * `recordId`. Nothing is kept here between requests, as the call table holds the state.
 */
import { Code } from '@connectrpc/connect';
import { OneVOneChangeType as Change, OvoRecommend } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { PayCall, PayCallAnswer } from '#proto/messenger/paycall/paycall_pb';
import { AnswerVoiceChatType, VoiceChat } from '#proto/messenger/voicechat/voicechat_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { takesVideoCalls } from '#server/profile/privacy';
import type { Call } from './call';
import { answer, callOf, hangUp, type Invitation, invite, needCall, openCallOf, priceFor } from './calls';
import { isOffered } from './recommendations';
import { callInfo, payCallInfo, voiceChatInfo } from './records';

/** How often an app asks whether its call still stands. */
const HEARTBEAT = { seconds: 10n };

/** Three ways to call: a voice for nothing, a voice by the minute, and pictures. They differ in their records alone. */
export function routes(router: Router, service: Service) {
  // When the other side is busy, `invite` stores a call that has ended already and notes it as
  // missed. The refusal is thrown after that transaction is done, so the note stays in the chat.
  function call(invitation: Invitation): Call {
    const begun = invite(service, invitation);
    if (begun.ended_at) throw refusal(Code.Unavailable, 'IN_ANOTHER_CALL', 'They are in a call, please try again later');
    return begun;
  }

  /** Answers the call that rings for somebody. */
  function respond(uid: bigint, accepts: boolean, id?: bigint): Call {
    const ringing = needCall(service, uid, id);
    if (ringing.callee !== uid) throw refusal(Code.FailedPrecondition, 'OWN_CALL', 'The other side has to answer');
    if (accepts) return answer(service, ringing);
    // `needCall` has just found this open call and nothing is awaited in between, so `hangUp`
    // finds it too and the `!` holds.
    return hangUp(service, uid, ringing.id)!;
  }

  // Stores nothing, so beats don't keep a call alive. They let an app that missed the end learn of
  // it, by failing with CALL_ENDED.
  function beat(uid: bigint, id?: bigint) {
    needCall(service, uid, id);
    return HEARTBEAT;
  }

  router.rpc(VoiceChat.method.inviteAccompanyVoiceChat, ({ targetUid }, context) => {
    // Price 0 agrees to no payment: where `priceFor` says 30, `invite` refuses, as 30 > 0.
    call({ caller: callerOf(context), callee: targetUid, hasPictures: false, price: 0 });
    return {};
  });
  router.rpc(VoiceChat.method.answerAccompanyVoiceChat, ({ answerType }, context) => ({
    voiceChatInfo: voiceChatInfo(service, respond(callerOf(context), answerType === AnswerVoiceChatType.ANSWERVOICECHATTYPE_ACCEPT)),
  }));
  router.rpc(VoiceChat.method.cancelAccompanyVoiceChat, (_request, context) => {
    // A repeated cancel finds no open call and still succeeds.
    hangUp(service, callerOf(context));
    return {};
  });
  router.rpc(VoiceChat.method.userHeartBeatVoiceChat, (_request, context) => ({ duration: beat(callerOf(context)) }));

  router.rpc(PayCall.method.requestPayCall, ({ toUid, price }, context) => {
    // The price is an upper limit. If the caller agreed to 30 and a minute now costs 20, the call
    // is stored with 20; at 40 it is refused.
    call({ caller: callerOf(context), callee: toUid, hasPictures: false, price });
    return {};
  });
  router.rpc(PayCall.method.respondPayCall, ({ responseType }, context) => ({
    payCallInfo: payCallInfo(service, respond(callerOf(context), responseType === PayCallAnswer.PAY_CALL_RESPONSE_TYPE_ACCEPT)),
  }));
  router.rpc(PayCall.method.cancelPayCall, (_request, context) => {
    hangUp(service, callerOf(context));
    return {};
  });
  router.rpc(PayCall.method.payCallHeartbeat, (_request, context) => ({ interval: beat(callerOf(context)) }));

  router.rpc(OvoRecommend.method.inviteOvoChatRecommend, ({ recordId, targetUid, price }, context) => {
    const caller = callerOf(context);
    // The service decides this and not the request, since an offered call skips the price and
    // promises a gift.
    const offered = isOffered(service, recordId, caller, targetUid);
    const begun = call({ caller, callee: targetUid, hasPictures: true, price, isOffered: offered });
    return { recordId: begun.id, free: !begun.price, price: Number(begun.price), chatInfo: callInfo(service, begun, Change.TYPE_DEFAULT) };
  });
  router.rpc(OvoRecommend.method.acceptOvoChatRecommend, ({ recordId }, context) => ({
    chatInfo: callInfo(service, respond(callerOf(context), true, recordId), Change.TYPE_START),
  }));
  router.rpc(OvoRecommend.method.rejectOvoChatRecommend, ({ recordId }, context) => {
    // Unlike accepting, refusing a call that is over succeeds. The id of an earlier call leaves a
    // newer one alone, while 0 means whichever is open.
    hangUp(service, callerOf(context), recordId);
    return {};
  });
  router.rpc(OvoRecommend.method.cancelOvoChat, ({ recordId }, context) => {
    hangUp(service, callerOf(context), recordId);
    return {};
  });
  router.rpc(OvoRecommend.method.ovoUserHeartBeat, ({ recordId }, context) => ({ interval: beat(callerOf(context), recordId) }));
  // Nobody learns of other people's calls.
  router.rpc(OvoRecommend.method.currentOvoChatRecommend, (_request, context) => {
    const uid = callerOf(context);
    const open = openCallOf(service, uid);
    return { chatInfo: open ? { [String(uid)]: { chatInfo: callInfo(service, open, Change.TYPE_DEFAULT) } } : {} };
  });

  router.rpc(OvoRecommend.method.getOvoChatBeautyConfig, () => ({ showEnter: true }));
  // `priceFor` throws on a block, or when the two are no friends and no price is set; then the
  // whole answer fails, `showEnter` included.
  router.rpc(OvoRecommend.method.ovoChatImEnter, ({ targetUid }, context) => ({
    showEnter: takesVideoCalls(service, targetUid),
    price: priceFor(service, callerOf(context), targetUid),
  }));
  router.rpc(OvoRecommend.method.commentOvoChatRecommend, ({ recordId, satisfactionLv }, context) => {
    const uid = callerOf(context);
    // An unknown id gives undefined in spite of the declared type. Both names are then undefined
    // and match no uid, so it is refused just like somebody else's call.
    const { caller, callee } = callOf(service, recordId) ?? {};
    if (uid !== caller && uid !== callee) throw refusal(Code.NotFound, 'NO_SUCH_CALL', 'There was no such call');
    service.database.run('INSERT OR REPLACE INTO call_remark VALUES (?, ?, ?)', [recordId, uid, satisfactionLv]);
    return {};
  });
}
