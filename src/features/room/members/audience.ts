import type { MessageInitShape } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { catchUp } from '#core/push';
import { unaryCall } from '#core/rpc';
import { createTurns } from '#core/turns';
import { rankPlaceOf, recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified } from '#features/profile/gameCards/tiles';
import { Channel } from '#proto/channel/channel_pb';
import type { ChannelAudience, GetChannelAudienceListReqSchema } from '#proto/channel/members_pb';
import type { ChannelOnlineEvent_AudienceChange } from '#proto/channel/presence_pb';
import type { Ground } from '../ground/ground';

/** So many people are kept in step without asking; further ones are fetched when somebody looks for them. */
const WINDOW = 100;

type Needed = 'id' | 'info' | 'on' | 'scope' | 'shownSeats' | 'whenHeard';

/**
 * Who is in the room without a seat, in the order of their coming. Each entry names the one before it, so that a
 * pushed one can be told to follow the last that is known here.
 */
export function createAudience({ id: channelId, info, on, scope, shownSeats, whenHeard }: Pick<Ground, Needed>) {
  const known = signal<ReadonlyMap<bigint, ChannelAudience>>(new Map());
  const hasMore = signal(false);

  const uidOf = ({ member }: ChannelAudience) => member?.uid ?? 0n;
  const inOrder = computed(() => [...known.value.values()].sort((one, other) => Number(one.revision - other.revision)));
  const listeners = computed(() => {
    const seated = new Set(shownSeats.value.map(({ micUid }) => micUid));
    const found = inOrder.value.filter((entry) => !seated.has(uidOf(entry)));
    const rank = ({ member }: ChannelAudience) => rankPlaceOf(member?.tagCollection[0]);
    const proof = ({ member }: ChannelAudience) => Number(isIdentified(recordOfCard(member?.tagCollection[0])));
    return info.has('gameRanks') ? found.sort((one, other) => rank(other) - rank(one) || proof(other) - proof(one)) : found;
  });

  const add = (entries: readonly ChannelAudience[]) => {
    known.value = new Map([...known.peek(), ...entries.map((entry) => [uidOf(entry), entry] as const)]);
  };

  /** Each time that the room tells how many are there, a number that is still on its way is old. */
  let timesTold = 0;
  on('channelContribution', () => void timesTold++);

  async function fetch(position: MessageInitShape<typeof GetChannelAudienceListReqSchema>['position']) {
    const before = timesTold;
    const answer = await unaryCall(Channel.method.getChannelAudienceList, { channelId, position }, { silent: true, signal: scope.signal });
    if (timesTold === before) info.onlineCount.value = answer.total;
    if (position?.case !== 'between') hasMore.value = answer.loadMore;
    return answer.audiences;
  }

  /** Answers and pushes travel apart: what is told while a list is on its way waits for it. */
  const inTurn = createTurns();
  on('channelOnlineEvent', ({ event }) => {
    if (event.case === 'audience') void inTurn(() => follow(event.value.change));
  });

  async function follow(change: ChannelOnlineEvent_AudienceChange['change']) {
    if (change.case === 'join') {
      const entry = change.value.audience;
      if (entry && !hasMore.peek()) await append(entry).catch(() => void catchUp(refresh, scope));
    }
    if (change.case === 'leave') {
      const gone = known.peek().get(change.value.uid);
      if (!gone) return;
      const next = new Map(known.peek());
      next.delete(change.value.uid);
      known.value = next;
      const { compensation } = change.value;
      if (compensation && next.size < WINDOW) await append(compensation, gone.revision).catch(() => void catchUp(refresh, scope));
    }
  }

  on('channelGameCard', ({ uid, tagCollection }) => {
    const entry = known.peek().get(uid);
    if (entry?.member) add([{ ...entry, member: { ...entry.member, tagCollection } }]);
  });

  /** Somebody came or moved up to the end of the list. Fetches those between, if they were never told of. */
  async function append(entry: ChannelAudience, goneRevision?: bigint) {
    const startRev = inOrder.peek().at(-1)?.revision ?? 0n;
    const isNext = entry.revision <= startRev || [startRev, goneRevision].includes(entry.leftRevision);
    const between = isNext ? [] : await fetch({ case: 'between', value: { startRev, endRev: entry.leftRevision } });
    add([...between, entry]);
  }

  async function fetchMore() {
    const lastRev = inOrder.peek().at(-1)?.revision ?? 0n;
    add(await fetch({ case: 'offset', value: { lastRev, limit: WINDOW } }));
  }

  const refresh = () =>
    inTurn(async () => {
      const entries = await fetch({ case: 'head', value: {} });
      known.value = new Map(entries.map((entry) => [uidOf(entry), entry]));
    });
  whenHeard(refresh);
  on('channelBackground', () => void catchUp(refresh, scope)); // perhaps for another game, which people play otherwise

  const loadMore = () => catchUp(() => inTurn(fetchMore), scope);

  return {
    /** Those without a seat; where people come to play, the best first. */
    listeners,
    hasMore,
    loadMore,
    /** For who chooses among everybody in a full room; what can't be had now is left out. */
    async loadAll(): Promise<void> {
      for (let before = -1; hasMore.peek() && known.peek().size > before; ) {
        before = known.peek().size;
        await loadMore();
      }
    },
  };
}
