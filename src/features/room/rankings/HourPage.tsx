/*
 * Shows which rooms were given most: three places from the last hour, the full list of the current
 * one, and a bar at the bottom for the room the person is in. Fetched loads the board from
 * room.hourRank and hands it to Board, which draws it. Tapping another room closes the page and
 * looks into that one, while a small clock counts down by itself to the next hour.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { closeTopPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { Fetched } from '#ui/lists/Fetched';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { lookInto } from '../enterInvited';
import type { Room } from '../room';
import { type HourBoard, hourClock, secondsOfHourLeft } from './hourRank';
import { NoRanks, OwnBar, RankRow } from './RankRow';

/**
 * Indexed by place, from first to third. The slice of three below keeps the index within this
 * list.
 */
const badges = ['bg-[#FFEBB3]', 'bg-[#D3DCF0]', 'bg-[#FAC9A8]'];

/** The rooms that are given most: the first three of the last hour, and all of this one. */
export const HourPage = ({ room }: { room: Room }) => (
  <Fetched fetch={room.hourRank.fetchBoard}>{(board) => <Board room={room} board={board} />}</Fetched>
);

/**
 * Ranks in the current list follow from the order in which the rooms arrive: the entry at index 0
 * gets rank 1. The own rank comes with the board instead, so the bar doesn't depend on the room
 * being in that list.
 */
function Board({ room, board: { before, now, own, ownRank } }: { room: Room; board: HourBoard }) {
  // The page is closed first, whichever room was tapped. For the room the person is already in,
  // that is all that happens.
  const enter = (id: bigint) => {
    closeTopPage();
    if (id !== room.id) void lookInto(id);
  };
  // Without places from the last hour their section is left out, while an empty current hour gets
  // a notice in its place. A room that has no score yet shows 0 coins in the bar.
  return (
    <div class="flex h-full flex-col">
      <div class="min-h-0 flex-1 overflow-y-auto">
        {before.length > 0 && (
          <section class="mx-4 rounded-card-small bg-fill p-2">
            <h3 class="flex items-center justify-between gap-2 text-xs">
              {lookupMessage('channel_hourly_ranking_dialog_last_hour_top3')}
              <span class="text-2xs text-ink-quiet">{lookupMessage('channel_hourly_ranking_dialog_top_one_hint')}</span>
            </h3>
            <div class="grid grid-cols-3 gap-2 pt-2">
              {before.slice(0, 3).map(({ channelId, channelName }, index) => (
                <button
                  key={channelId}
                  type="button"
                  class="pressable flex min-w-0 flex-col items-center gap-1 text-2xs"
                  onClick={() => enter(channelId)}
                >
                  <AvatarImage uid={channelId} url={avatarUrl('channel', channelId, '')} size={48} class="rounded-chip" />
                  <b class={`rounded-full px-2 text-on-gold ${badges[index]}`}>
                    {lookupMessage('channel_hourly_ranking_dialog_no')}
                    {index + 1}
                  </b>
                  <span dir="auto" class="line-clamp-2">
                    {channelName}
                  </span>
                </button>
              ))}
            </div>
          </section>
        )}
        <h3 class="flex items-center justify-between px-4 pt-3 text-xs">
          {lookupMessage('channel_hourly_ranking_dialog_ranking_title')}
          <HourClock />
        </h3>
        {now.length ? (
          now.map(({ channelId, channelName, score, clanInfo }, index) => (
            <RankRow
              key={channelId}
              rank={index + 1}
              kind="channel"
              id={channelId}
              name={channelName}
              coins={score}
              house={clanInfo?.name}
              onTap={() => enter(channelId)}
            />
          ))
        ) : (
          <NoRanks />
        )}
      </div>
      <OwnBar>
        <RankRow rank={ownRank} kind="channel" id={room.id} name={room.info.name.value} coins={own?.score ?? 0n} />
      </OwnBar>
    </div>
  );
}

/** Until everybody starts from zero. */
function HourClock() {
  // Worked out for the first render, so the right time stands there at once and not a second
  // later.
  const seconds = useSignal(secondsOfHourLeft());
  useEffect(() => {
    const timer = setInterval(() => {
      // Read from the clock anew and not lowered by one: if the browser holds the timer back for
      // 20 seconds, the next tick is right again.
      seconds.value = secondsOfHourLeft();
    }, 1000);
    // Stops the timer when the page goes, or it would go on setting a signal that nobody shows.
    return () => clearInterval(timer);
  }, []);
  return (
    <span class="text-2xs text-gold tabular-nums">
      {lookupMessage('channel_hourly_ranking_dialog_reset_hint')} {hourClock(seconds.value)}
    </span>
  );
}
