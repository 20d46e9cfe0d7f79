import { computed, type Signal, signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { ServiceError } from '#core/rpc/serviceError';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { currentUserId } from '#core/session';
import type { LocalizableString } from '#proto/core/text_pb';
import { type OneVOneChatInfo, OneVOneChatStatus, type OvoChatSendGift } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { createCallMedia } from './media';
import { callServices, kindOf } from './services';

/** `invite`: the person calls somebody. `isInvited`: it rings for them. `calling`: the two talk. */
export type CallState = 'invite' | 'isInvited' | 'calling';

const HEARTBEAT_S = 10;
const RETRY_MS = 2000;

/** One call, from its first ring until the scope ends. `info` is what the service last told of it. */
export function createCall(told: OneVOneChatInfo, scope: Scope, onOver: () => void) {
  const info: Signal<OneVOneChatInfo> = signal(told);
  const id = told.recordId;
  const kind = kindOf(told);
  const isCaller = told.inviteUser?.user?.uid === currentUserId.peek();
  const peer = (isCaller ? told.acceptUser : told.inviteUser)?.user;
  const state = computed<CallState>(() =>
    info.value.chatStatus === OneVOneChatStatus.CHATSTATUS_RUNNING ? 'calling' : isCaller ? 'invite' : 'isInvited',
  );

  const seconds = signal(0);
  watch(scope, () => {
    if (state.value !== 'calling') return undefined;
    const start = onThisClock(Number(info.value.startTime) * 1000);
    const count = () => {
      seconds.value = Math.max(0, Math.floor((Date.now() - start) / 1000));
    };
    count();
    const timer = setInterval(count, 1000);
    return () => clearInterval(timer);
  });

  /** Learns in time of an end that nobody could tell. */
  async function beat(attempts = 2): Promise<void> {
    let next = HEARTBEAT_S;
    try {
      next = (await callServices[kind].beat(id)) || HEARTBEAT_S;
      logInfo('call', `heartbeat success, value: ${next}`);
    } catch (error) {
      if (scope.ended) return;
      if (error instanceof ServiceError && error.reason === 'CALL_ENDED') return onOver();
      logWarn('call', 'heartbeat error: ', error);
      if (attempts > 1) return void setScopedTimeout(scope, () => void beat(attempts - 1), RETRY_MS);
    }
    if (!scope.ended) setScopedTimeout(scope, () => void beat(), next * 1000);
  }
  const isTalking = computed(() => state.value === 'calling');
  watch(scope, () => {
    if (isTalking.value) void beat();
  });

  return {
    id,
    kind,
    isCaller,
    /** Who is at the other end */
    peer: { uid: peer?.uid ?? 0n, name: peer?.nickname || peer?.username || '', person: peer },
    /** What a minute costs whoever pays, in coins, and what it brings the other, in blue diamonds */
    price: told.price,
    income: told.income,
    isPaying: told.payer !== 0n && told.payer === currentUserId.peek(),
    info,
    state,
    /** How long the two have been talking */
    seconds,
    /** What the service says when the coins come to their end; the payer can close it. */
    timeTips: signal<LocalizableString | undefined>(undefined),
    /** What one of the two has just given the other */
    gift: signal<OvoChatSendGift | undefined>(undefined),
    media: createCallMedia(told.rtcInfo?.channelId ?? '', { hasPictures: told.hasPictures, scope }),
    scope,
  };
}

export type Call = ReturnType<typeof createCall>;
