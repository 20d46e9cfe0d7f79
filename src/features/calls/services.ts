import { unaryCall } from '#core/rpc';
import { type OneVOneChatInfo, OvoRecommend } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { PayCall, PayCallAnswer } from '#proto/messenger/paycall/paycall_pb';
import { AnswerVoiceChatType, VoiceChat } from '#proto/messenger/voicechat/voicechat_pb';

/** `free` and `pay` are voices alone; with pictures a call can be either. */
export type CallKind = 'free' | 'pay' | 'video';

export const kindOf = ({ hasPictures, price }: Pick<OneVOneChatInfo, 'hasPictures' | 'price'>): CallKind =>
  hasPictures ? 'video' : price ? 'pay' : 'free';

interface CallService {
  /** Calls somebody who takes this price a minute. */
  invite(uid: bigint, price: number, offer: bigint): Promise<unknown>;
  accept(recordId: bigint): Promise<unknown>;
  reject(recordId: bigint): Promise<unknown>;
  /** Ends a call, answered or not. */
  cancel(recordId: bigint): Promise<unknown>;
  /** Fails when the call is over. Returns the seconds until the next time. */
  beat(recordId: bigint): Promise<number>;
}

const quietly = { silent: true };

/** Each kind of call has methods of its own, which do the same. */
export const callServices: Readonly<Record<CallKind, CallService>> = {
  free: {
    invite: (targetUid) => unaryCall(VoiceChat.method.inviteAccompanyVoiceChat, { targetUid }),
    accept: () => unaryCall(VoiceChat.method.answerAccompanyVoiceChat, { answerType: AnswerVoiceChatType.ANSWERVOICECHATTYPE_ACCEPT }),
    reject: () =>
      unaryCall(VoiceChat.method.answerAccompanyVoiceChat, { answerType: AnswerVoiceChatType.ANSWERVOICECHATTYPE_REJECT }, quietly),
    cancel: () => unaryCall(VoiceChat.method.cancelAccompanyVoiceChat, {}, quietly),
    beat: async () => Number((await unaryCall(VoiceChat.method.userHeartBeatVoiceChat, {}, quietly)).duration?.seconds ?? 0n),
  },
  pay: {
    invite: (toUid, price) => unaryCall(PayCall.method.requestPayCall, { toUid, price }),
    accept: () => unaryCall(PayCall.method.respondPayCall, { responseType: PayCallAnswer.PAY_CALL_RESPONSE_TYPE_ACCEPT }),
    reject: () => unaryCall(PayCall.method.respondPayCall, { responseType: PayCallAnswer.PAY_CALL_RESPONSE_TYPE_REJECT }, quietly),
    cancel: () => unaryCall(PayCall.method.cancelPayCall, {}, quietly),
    beat: async () => Number((await unaryCall(PayCall.method.payCallHeartbeat, {}, quietly)).interval?.seconds ?? 0n),
  },
  video: {
    invite: (targetUid, price, recordId) => unaryCall(OvoRecommend.method.inviteOvoChatRecommend, { recordId, targetUid, price }),
    accept: (recordId) => unaryCall(OvoRecommend.method.acceptOvoChatRecommend, { recordId }),
    reject: (recordId) => unaryCall(OvoRecommend.method.rejectOvoChatRecommend, { recordId }, quietly),
    cancel: (recordId) => unaryCall(OvoRecommend.method.cancelOvoChat, { recordId }, quietly),
    beat: async (recordId) =>
      Number((await unaryCall(OvoRecommend.method.ovoUserHeartBeat, { recordId }, quietly)).interval?.seconds ?? 0n),
  },
};

/** The call that the person is in as far as the service knows, whatever its kind. */
export async function askForCall(): Promise<OneVOneChatInfo | undefined> {
  const { chatInfo } = await unaryCall(OvoRecommend.method.currentOvoChatRecommend, {}, quietly);
  return Object.values(chatInfo)[0]?.chatInfo;
}
