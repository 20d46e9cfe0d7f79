/*
 * Shows a strip of rooms where companions wait to be hired, or nothing if there are none.
 * `findStandby` asks for a list of rooms, joins each with its record from the same answer and
 * drops those without companions. `StandbyCard` then splits the people on the microphones into the
 * boss, who has a place of their own, and the others, who fill a row of chairs. A new `round` asks
 * again.
 */
import { unaryCall } from '#core/rpc';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import type { CustomRcmdOrderListResp } from '#proto/topic_channel/room_lists_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { useFetched } from '#ui/lists/useFetched';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { openRoom } from '../rooms/openRoom';
import { idOf } from '../rooms/roomFacts';

const SOURCE = 4;
/**
 * The number asked for, before rooms without companions are dropped, so fewer cards may appear.
 */
const MOST = 5;
/**
 * Both the most faces a card shows and the number of places it draws, taken or not.
 */
const CHAIRS = 6;

/**
 * A room and its record stay together as one object, because the card takes its fields as props by
 * spreading it.
 */
interface Standby {
  room: TopicChannelItem;
  record: CustomRcmdOrderListResp;
}

async function findStandby(): Promise<readonly Standby[]> {
  const list = { case: 'customRcmdOrderListV2', value: {} } as const;
  const answer = await unaryCall(TopicChannel.method.listTopicChannel, { count: MOST, list }, { silent: true });
  // The answer may carry another case or none, and the mapper can be read only in this one.
  // Otherwise the empty object matches no room and the strip stays away.
  const records = answer.list.case === 'customRcmdOrderListV2' ? answer.list.value.mapper : {};
  return answer.channelItemList.flatMap((room) => {
    // The mapper is a plain object with string keys, so the room's id has to be turned into text
    // before the lookup.
    const record = records[String(idOf(room))];
    // `flatMap` joins and filters in one go: a room without a record, or with a count of 0, yields
    // an empty array and disappears. The order of the answer is kept.
    return record?.companionNum ? [{ room, record }] : [];
  });
}

/** Rooms in which companions wait for somebody who hires them. `round` counts how often home was refreshed. */
export function StandbyRooms({ round }: { round: number }) {
  const rooms = useFetched(findStandby, [round]);
  if (!rooms?.length) return null;
  return (
    <div class="scrollbar-none flex snap-x gap-2 overflow-x-auto px-4 pb-3">
      {rooms.map((standby) => (
        <StandbyCard key={String(idOf(standby.room))} {...standby} />
      ))}
    </div>
  );
}

function StandbyCard({ room, record: { bossUid, companionNum } }: Standby) {
  const seated = room.channelInfo?.onMicUsers.map(({ uid }) => uid) ?? [];
  // The boss is drawn separately and would otherwise appear twice. Eight people on the microphones
  // with the boss among them leave seven, of whom the first six are shown.
  const others = seated.filter((uid) => uid !== bossUid).slice(0, CHAIRS);
  return (
    <TapGuard
      class="flex w-[calc(100cqw-32px)] shrink-0 snap-center gap-2 rounded-card bg-gradient-party deepened px-3 pt-3 pb-2.5 text-start text-white"
      onTap={() => openRoom(room, SOURCE)}
    >
      <span class="flex min-w-0 flex-1 flex-col gap-1.5">
        <span class="flex items-center gap-1">
          <Picture name="assets/lottie/home/channel_active_white.zip" class="h-5 w-5 shrink-0" />
          <b dir="auto" class="truncate text-sm">
            {room.channelInfo?.name}
          </b>
        </span>
        <span class="text-[#ffee00] text-xs">
          <b>{companionNum}</b> {lookupMessage('ladder_playmates_wating_you')}
        </span>
        <span class="mt-auto flex gap-1.5">
          {Array.from({ length: CHAIRS }, (_, place) => {
            // Undefined past the last person, which draws an empty chair: two others give two
            // faces and four chairs, so the row keeps its width.
            const uid = others[place];
            return uid ? (
              <UserAvatar key={place} uid={uid} size={32} class="rounded-full border-[1.5px] border-white" />
            ) : (
              <Picture key={place} name="assets/ladder_players/ic_game_chair_small.webp" class="size-8 shrink-0" />
            );
          })}
        </span>
      </span>
      <span class="relative grid size-14 shrink-0 place-items-center self-end pb-1">
        {bossUid ? (
          <UserAvatar uid={bossUid} size={56} class="rounded-full border-[#ffaa00] border-[1.5px]" />
        ) : (
          <span class="grid size-14 place-items-center rounded-full border-[1.5px] border-white bg-linear-to-b from-[#ffdc6d] to-[#ffecb5]">
            <Picture name="assets/ladder_players/ico_room_boss.webp" class="size-8" />
          </span>
        )}
        <b class="absolute bottom-0 rounded-full bg-linear-to-r from-[#ffce40] to-[#ffb951] px-1.5 text-2xs text-on-gold leading-tight">
          {lookupMessage('ladder_channel_guest')}
        </b>
      </span>
    </TapGuard>
  );
}
