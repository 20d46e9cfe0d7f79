import { create } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { logError } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import {
  type OpenRedPacketResp,
  RedPacketApi,
  type RedPacketInfo,
  RedPacketInfoSchema,
  RedPacketOpenResult,
  RedPacketReceiveCondition,
  type RedPacketReceiveRecord,
  RedPacketStatus,
} from '#proto/kesto/activity/red_packet_pb';
import { showLocalizedToast } from '#ui/overlay/toast';
import { currentRoom } from '../currentRoom';
import { setRoomFavourite } from '../top/favourite';

const { RED_PACKET_STATUS_UNKNOWN, RED_PACKET_STATUS_FINISHED, RED_PACKET_STATUS_EXPIRED, RED_PACKET_STATUS_FROZEN } = RedPacketStatus;
const closed: readonly RedPacketStatus[] = [RED_PACKET_STATUS_FINISHED, RED_PACKET_STATUS_EXPIRED, RED_PACKET_STATUS_FROZEN];

export type OpeningState = 'notOpen' | 'opening' | 'opened' | 'tooLate';

export function stateOf({ isReceived, remainCount, status }: RedPacketInfo): OpeningState {
  if (isReceived) return 'opened';
  return remainCount < 1 || closed.includes(status) ? 'tooLate' : 'notOpen';
}

/** The share of the signed-in person among those that were taken. */
export const ownShareOf = (shares: readonly RedPacketReceiveRecord[]): bigint | undefined =>
  shares.find(({ receiverUid, amount }) => receiverUid === currentUserId.value && amount > 0n)?.amount;

const { RED_PACKET_OPEN_RESULT_SUCCESS, RED_PACKET_OPEN_RESULT_ALREADY_RECEIVED } = RedPacketOpenResult;
const hasShare: readonly RedPacketOpenResult[] = [RED_PACKET_OPEN_RESULT_SUCCESS, RED_PACKET_OPEN_RESULT_ALREADY_RECEIVED];

/** So long the bag shakes, however fast the answer is. */
const SHAKE_MS = 1200;

/** One lucky bag before the person, from the closed bag to what was in it. */
export function createOpening(redPacketId: bigint, roomId: bigint, scope: Scope) {
  const room = currentRoom.peek()?.id === roomId ? currentRoom.peek() : undefined;
  const info = signal(room?.packets.all.peek().find(({ id }) => id === redPacketId));
  const shares = signal<readonly RedPacketReceiveRecord[]>([]);
  const answer = signal<OpenRedPacketResp | undefined>(undefined);
  const isOpening = signal(false);

  const state = computed<OpeningState | undefined>(() => {
    if (isOpening.value) return 'opening';
    if (answer.value) return hasShare.includes(answer.value.result) ? 'opened' : 'tooLate';
    return info.value && stateOf(info.value);
  });
  const grabbedAmount = computed(() => answer.value?.amount || ownShareOf(shares.value));

  /** Asks what has become of it. False when nobody knows this bag. */
  async function load(): Promise<boolean> {
    const detail = await unaryCall(RedPacketApi.method.getRedPacketDetail, { redPacketId }, { signal: scope.signal });
    if (!detail.info || detail.info.status === RED_PACKET_STATUS_UNKNOWN) return false;
    info.value = detail.info;
    shares.value = detail.list;
    if (stateOf(detail.info) !== 'notOpen') room?.packets.settle(redPacketId);
    return true;
  }

  async function tellFollow({ conditionResult }: OpenRedPacketResp) {
    if (conditionResult === RedPacketReceiveCondition.RED_PACKET_RECEIVE_CONDITION_FOLLOW_USER)
      showLocalizedToast('red_packet_follow_success');
    if (conditionResult !== RedPacketReceiveCondition.RED_PACKET_RECEIVE_CONDITION_FOLLOW_ROOM) return;
    showLocalizedToast('red_packet_follow_room_success');
    if (room && !room.scope.ended)
      await setRoomFavourite(room, true).catch((error) => logError('RedPacketRoomPopup', 'the room is no favourite yet', error));
  }

  /** Reaches into the bag. When the service can't be asked, it is as closed as before. */
  async function open(): Promise<void> {
    if (state.peek() !== 'notOpen') return;
    isOpening.value = true;
    try {
      const shaken = new Promise((resolve) => setTimeout(resolve, SHAKE_MS));
      const result = await unaryCall(RedPacketApi.method.openRedPacket, { redPacketId, roomId }, { once: true });
      await Promise.all([shaken, tellFollow(result)]);
      // Opened on another device: what was in it stands among the shares.
      if (result.result === RED_PACKET_OPEN_RESULT_ALREADY_RECEIVED) await load();
      answer.value = result;
      room?.packets.settle(redPacketId);
    } finally {
      isOpening.value = false;
    }
  }

  return { info, state, answer, grabbedAmount, load, open };
}

export type Opening = ReturnType<typeof createOpening>;

/** An empty bag that stays as it is: it shows one state, and asks the service nothing. */
export const stillOpening = (state: OpeningState): Opening => ({
  info: signal(create(RedPacketInfoSchema, { senderUid: currentUserId.peek() })),
  state: computed(() => state),
  answer: signal(undefined),
  grabbedAmount: computed(() => undefined),
  load: async () => true,
  open: async () => {},
});
