import { batch, computed, signal } from '@preact/signals';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval } from '#core/scope';
import {
  type ChannelOnline,
  GetOnlineFavorChannelsRespSchema,
  GetOnlineFavorChannelsSort,
  GetOnlineFriendsRespSchema,
  GetOnlineFriendsSort,
  GetOnlineFriendsType,
  Online,
  type OnlineInfo,
  OnlineOptionType,
  OnlinePushSchema,
} from '#proto/friendship/online_pb';
import { showLastVisitFirst } from '../lastVisit';
import { settle } from '../rooms/roomList';

/** Somebody, or a favourite room, where one could go now. */
export type Attention =
  | { readonly kind: 'room'; readonly id: bigint; readonly room: ChannelOnline }
  | { readonly kind: 'friend' | 'followed'; readonly id: bigint; readonly person: OnlineInfo };

/** The statistics tell by it how somebody came into a room. */
export const sourceOf = ({ kind }: Attention): number => ({ room: 56, followed: 57, friend: 54 })[kind];

const EVERY_MS = 15_000;

const [MOST, MOST_ROOMS, MOST_FOLLOWED] = [11, 2, 3];

/** What fits over the rooms at home: favourite rooms, friends, and a few whom one only follows. */
export const stripOf = (rooms: readonly Attention[], friends: readonly Attention[], followed: readonly Attention[]): Attention[] =>
  [...rooms.slice(0, MOST_ROOMS), ...friends, ...followed.slice(0, MOST_FOLLOWED)].slice(0, MOST);

const askForPeople = () =>
  unaryCall(
    Online.method.getOnlineFriends,
    {
      type: GetOnlineFriendsType.QUERY_FOLLOWING,
      onlineOption: { type: OnlineOptionType.ONLINE },
      sort: GetOnlineFriendsSort.ONLINE_LAST_TIME_DESC, // among those who are here, the closest first
    },
    { silent: true },
  );
const askForRooms = () =>
  unaryCall(Online.method.getOnlineFavorChannels, { sort: GetOnlineFavorChannelsSort.ONLINE_LAST_TIME_DESC }, { silent: true });

const roomId = ({ channel }: ChannelOnline) => channel?.channelId ?? 0n;
const personId = ({ uid }: OnlineInfo) => uid;

/** Friends, people one follows and favourite rooms, as far as they are there now. */
export function createWhoIsOn(scope: Scope) {
  const people = signal<readonly OnlineInfo[]>([]);
  const live = signal<readonly ChannelOnline[]>([]);
  /** Whether the service has answered; before, it is what the last visit saw. */
  const isFresh = signal(false);

  const rooms = computed(() => live.value.map((room): Attention => ({ kind: 'room', id: roomId(room), room })));
  const ofKind = (kind: 'friend' | 'followed') =>
    computed(() =>
      people.value
        .filter(({ isFriend }) => isFriend === (kind === 'friend'))
        .map((person): Attention => ({ kind, id: person.uid, person })),
    );
  const [friends, followed] = [ofKind('friend'), ofKind('followed')];

  /** Also when the person asks for it: then the best come first again. */
  async function refresh(): Promise<void> {
    await Promise.all([
      showLastVisitFirst('people_online', GetOnlineFriendsRespSchema, askForPeople, ({ onlineList }, isNew) => {
        if (isNew || !isFresh.peek()) people.value = onlineList;
      }),
      showLastVisitFirst('rooms_online', GetOnlineFavorChannelsRespSchema, askForRooms, ({ channelOnlineList }, isNew) => {
        if (isNew || !isFresh.peek()) live.value = channelOnlineList;
      }),
    ]);
    isFresh.value = true;
  }

  /** Whoever is still there keeps their place. Silent when it fails: there will be a next time. */
  async function update(): Promise<void> {
    const answers = await Promise.all([askForPeople(), askForRooms()]).catch(() => undefined);
    if (!answers || scope.ended) return;
    batch(() => {
      people.value = settle(people.peek(), answers[0].onlineList, personId);
      live.value = settle(live.peek(), answers[1].channelOnlineList, roomId);
      isFresh.value = true;
    });
  }

  /** The service tells where somebody has gone. It may be somebody popular: their followers don't all ask about it. */
  function hear(info: OnlineInfo): void {
    const others = people.peek().filter(({ uid }) => uid !== info.uid);
    people.value = settle(people.peek(), info.isOnline ? [...others, info] : others, personId);
  }

  /** A favourite room has its first guest, or its last one has left. */
  function hearRoom(id: bigint, room?: ChannelOnline): void {
    const others = live.peek().filter((one) => roomId(one) !== id);
    live.value = settle(live.peek(), room ? [...others, room] : others, roomId);
  }

  /** Keeps it true while somebody looks at it. */
  function follow(looking: Scope): void {
    if (isFresh.peek()) void update();
    setScopedInterval(looking, () => void (document.hidden || update()), EVERY_MS);
    subscribePush(
      OnlinePushSchema,
      ({ event }) => {
        if (event.case === 'onlineEvent') hear(event.value);
        if (event.case === 'channelOnline') hearRoom(roomId(event.value), event.value);
        if (event.case === 'channelOffline') hearRoom(event.value.channel?.channelId ?? 0n);
      },
      looking,
    );
  }

  return { rooms, friends, followed, isFresh, refresh, follow };
}

export type WhoIsOn = ReturnType<typeof createWhoIsOn>;
