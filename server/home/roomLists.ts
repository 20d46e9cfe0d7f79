import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { ActiveState, ChannelType } from '#proto/core/enums_pb';
import type { ListTopicChannelReq } from '#proto/topic_channel/room_lists_pb';
import { SpecialFlag, type TopicChannelItemSchema } from '#proto/topic_channel/room_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/caller';
import { countryOf } from '#server/configuration/countries';
import { tabInfoOf, tabSets } from '#server/configuration/tabRecords';
import { roomTabOf, roomTabs } from '#server/configuration/tabs';
import { page, startOf } from '#server/paging';
import { userInfosOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import { createRoom, type Room } from '#server/room/rooms';
import type { Router, Service } from '#server/service';

type Item = MessageInitShape<typeof TopicChannelItemSchema>;
interface ListedRoom extends Room {
  people: bigint;
  seats: bigint;
  favourite: bigint;
  entered_at: bigint | null;
}
interface Seated {
  room_id: bigint;
  uid: bigint;
  number: bigint;
}

const ROOMS_PER_PAGE = 20;

/** Rooms as the app's lists show them, in the order of their ids. */
export function roomItemsOf(service: Service, ids: readonly bigint[], uid: bigint, language: string): Item[] {
  const { database } = service;
  const wanted = `[${ids.join()}]`;
  const rooms = database.all<ListedRoom>(
    `SELECT room.*,
       (SELECT count(*) FROM presence WHERE room_id = room.id) AS people,
       (SELECT count(*) FROM seat WHERE room_id = room.id) AS seats,
       EXISTS (SELECT 1 FROM room_favourite WHERE room_id = room.id AND uid = ?2) AS favourite,
       (SELECT visited_at FROM room_visit WHERE room_id = room.id AND uid = ?2) AS entered_at
     FROM json_each(?1) AS wanted JOIN room ON room.id = wanted.value ORDER BY wanted.key`,
    [wanted, uid],
  );
  const seated = database.all<Seated>(
    'SELECT room_id, uid, number FROM seat WHERE uid IS NOT NULL AND room_id IN (SELECT value FROM json_each(?)) ORDER BY number',
    [wanted],
  );
  const known = userInfosOf(service, [...new Set([...rooms.map((room) => room.owner_uid), ...seated.map((seat) => seat.uid)])]);
  const people = new Map(known.map((person) => [person.uid, person]));

  return rooms.map((room) => {
    const tab = roomTabOf(room.tab_id);
    const onMic = seated.filter((seat) => seat.room_id === room.id);
    const owner = people.get(room.owner_uid);
    const activeState = room.people ? ActiveState.ACTIVE_STATE_ACTIVE : ActiveState.ACTIVE_STATE_SLEEPING;
    return {
      channelInfo: {
        channelId: room.id,
        displayId: room.display_id,
        name: room.name,
        slogan: room.slogan,
        topic: room.topic,
        channelType: ChannelType.PERSONAL,
        specialFlag: SpecialFlag.NORMAL,
        secondaryTabIds: JSON.parse(room.secondary_tab_ids),
        personCount: Number(room.people),
        micCount: Number(room.seats),
        onMicCount: onMic.length,
        onMicUsers: onMic.map((seat) => ({ uid: seat.uid, micId: Number(seat.number), gender: Number(people.get(seat.uid)?.gender ?? 0) })),
        memberUids: onMic.map((seat) => seat.uid),
        isFavor: Boolean(room.favourite),
        activeState,
        activeStateList: [activeState],
      },
      tabInfo: tab && tabInfoOf(tab),
      ownerInfo: {
        uid: room.owner_uid,
        country: owner?.country,
        countryFlag: countryOf(owner?.country ?? '', language)?.flag,
        userInfo: owner,
      },
      hotValue: room.people * 100n + BigInt(onMic.length) * 50n,
      avatarObjectKey: room.avatar_key,
      enterTs: room.entered_at ?? 0n,
    };
  });
}

/** Which rooms the requested kind of list holds, as SQL with its values. */
function conditionOf({ list }: ListTopicChannelReq): [where: string, ...tabs: string[]] {
  const some = 'people > 0';
  const of = (ids: readonly number[]): [string, ...string[]] =>
    ids.some(Boolean) ? [`${some} AND tab_id IN (SELECT value FROM json_each(?4))`, JSON.stringify(ids)] : [some];
  const party = roomTabs.filter((tab) => tab.group === 'party').map((tab) => tab.id);
  switch (list.case) {
    case 'favorList':
    case 'favorListV2':
      return ['added_at IS NOT NULL'];
    case 'recentlyList':
      return ['visited_at IS NOT NULL'];
    case 'recommendationList':
      return of([list.value.tabId]);
    case 'recommendationListV2':
      return of(list.value.tabIds);
    case 'entertainmentV2':
    case 'entertainmentV3':
      return of(list.value.tabId ? [list.value.tabId] : party);
    case 'entertainment':
      return of(party);
    default:
      return [some];
  }
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(TopicChannel.method.listTopicChannel, (request, context) => {
    const uid = callerOf(context);
    const size = Math.min(request.count || ROOMS_PER_PAGE, 100);
    const start = Number(startOf(request.loadMore, 0n));
    const [where, ...tabs] = conditionOf(request);
    const order = request.list.case === 'recentlyList' ? 'visited_at DESC' : 'people DESC';
    const found = database.all<{ id: bigint }>(
      `SELECT id, (SELECT count(*) FROM presence WHERE room_id = room.id) AS people FROM room
       LEFT JOIN room_visit ON room_visit.room_id = room.id AND room_visit.uid = ?1
       LEFT JOIN room_favourite ON room_favourite.room_id = room.id AND room_favourite.uid = ?1
       WHERE ${where} ORDER BY ${order}, id LIMIT ?2 OFFSET ?3`,
      [uid, size + 1, start, ...tabs],
    );
    const { rows, loadMore } = page(found, size, () => start + size);
    const ids = rows.map((room) => room.id);
    return { channelItemList: roomItemsOf(service, ids, uid, languageOf(context)), loadMore };
  });

  router.rpc(TopicChannel.method.getTopicChannelInfo, ({ channelId }, context) => {
    const [info] = roomItemsOf(service, [channelId], callerOf(context), languageOf(context));
    if (!info) throw refusal(Code.NotFound, 'CHANNEL_NOT_FOUND', 'This room is closed');
    return { info };
  });

  router.rpc(TopicChannel.method.getMyChannelInfo, (_request, context) => {
    const uid = callerOf(context);
    const own = database.get<{ id: bigint }>('SELECT id FROM room WHERE owner_uid = ?', [uid]);
    const [item] = own ? roomItemsOf(service, [own.id], uid, languageOf(context)) : [];
    return { channelInfo: item?.channelInfo, tabInfo: item?.tabInfo, ownerInfo: item?.ownerInfo, hotValue: item?.hotValue };
  });

  router.rpc(TopicChannel.method.createTopicChannel, (request, context) => {
    const uid = callerOf(context);
    const country = database.get<{ country: string }>('SELECT country FROM profile WHERE uid = ?', [uid])?.country;
    return { channelId: createRoom(service, { ...request, ownerUid: uid, country }) };
  });

  router.rpc(TopicChannel.method.listTab, () => ({ tabSetList: tabSets() }));
  router.rpc(TopicChannel.method.listTabByScenes, () => ({ tabList: roomTabs.map(tabInfoOf) }));
}
