import { computed, signal } from '@preact/signals';
import { currentPageName, openPage } from '#core/pages';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { userSettingGetList, userSettingSet } from '#core/store/userSettings';
import {
  type GetRedPacketConfigResp,
  RedPacketApi,
  type RedPacketInfo,
  RedPacketStatus,
  RoomRedPacketListPushSchema,
} from '#proto/kesto/activity/red_packet_pb';
import { showInTurn } from '#ui/overlay/showInTurn';
import type { Ground } from '../ground/ground';

/** More than a room can hold at a time, for an old one never comes back. */
const REMEMBERED = 200;

const receivedKey = () => `red_packet_received_${currentUserId.peek()}`;
const receivedIds = () => userSettingGetList(receivedKey());

/** Remembers which bags the person has opened: what the service tells the whole room doesn't say it. */
function noteReceived(ids: readonly bigint[]): void {
  const known = receivedIds();
  const fresh = ids.map(String).filter((id) => !known.includes(id));
  if (fresh.length) userSettingSet(receivedKey(), [...known, ...fresh].slice(-REMEMBERED));
}

const canBeOpened = ({ status, remainCount, isReceived }: RedPacketInfo): boolean =>
  status === RedPacketStatus.RED_PACKET_STATUS_ACTIVE && remainCount > 0 && !isReceived;

/** Who was last offered a bag without asking, and in which room. */
let lastOffered = '';

/** The lucky bags of a room: coins that somebody has left for whoever reaches for them. */
export function createPackets({ id: roomId, scope, whenHeard }: Pick<Ground, 'id' | 'scope' | 'whenHeard'>) {
  const all = signal<readonly RedPacketInfo[]>([]);
  const open = computed(() => all.value.filter(canBeOpened));
  /** What a bag may hold; nothing where none can be sent. */
  const bounds = signal<GetRedPacketConfigResp | undefined>(undefined);
  /** A bag that the person can still open lies at the edge of the room. */
  const isShown = computed(() => bounds.value !== undefined && open.value.length > 0);

  whenHeard(async () => {
    const config = await unaryCall(RedPacketApi.method.getRedPacketConfig, {}, { silent: true });
    bounds.value = config.enable ? config : undefined;
  });
  whenHeard(async () => {
    const { list } = await unaryCall(RedPacketApi.method.listRoomRedPacket, { roomId }, { silent: true });
    noteReceived(list.filter(({ isReceived }) => isReceived).map(({ id }) => id));
    all.value = list;
    const here = `${currentUserId.peek()} ${roomId}`;
    if (lastOffered === here) return;
    lastOffered = open.peek().length ? here : '';
    if (!lastOffered) return;
    void showInTurn(openNext, { as: 'luckyBag', when: () => !scope.ended && currentPageName.peek() === 'channel_live' });
  });
  subscribePush(
    RoomRedPacketListPushSchema,
    (push) => {
      if (push.roomId !== roomId) return;
      const received = receivedIds();
      all.value = push.list.map((packet) => (received.includes(`${packet.id}`) ? { ...packet, isReceived: true } : packet));
    },
    scope,
  );

  /** The person knows what was in it for them: it isn't offered any more. */
  function settle(id: bigint): void {
    noteReceived([id]);
    all.value = all.peek().map((packet) => (packet.id === id ? { ...packet, isReceived: true } : packet));
  }

  /** Shows one bag after the other, until none is left or the person has had enough. */
  async function openNext(): Promise<void> {
    for (let next = open.peek()[0]; next; next = open.peek()[0]) {
      const wantsMore = await openPage('red_packet_open', { redPacketId: next.id, roomId });
      if (!wantsMore || scope.ended) return;
    }
  }

  return { all, open, bounds, isShown, settle, openNext };
}
