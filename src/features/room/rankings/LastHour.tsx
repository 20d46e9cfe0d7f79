/*
 * Draws two brief pieces of a room's view: a strip of last hour's leading rooms and a fall of
 * coins. Both read the signals of `room.hourRank` and keep no state or timer of their own, so they
 * appear and vanish as those signals are set and cleared there.
 */
import { lookupMessage } from '#l10n';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import { lookInto } from '../enterInvited';
import type { Room } from '../room';

/** The rooms that were given most in the last hour; a tap leads there. They stand above the chat for a moment, where there is room for them. */
export function LastHourLeaders({ room }: { room: Room }) {
  // `hourRank` cuts this list to three, and the cast of `index + 1` to 1, 2 or 3 for the picture's
  // name relies on that.
  const leaders = room.hourRank.leaders.value;
  const isParty = room.info.kind.value === 'party' || room.info.has('hire');
  // An empty list is the normal state between showings.
  if (!leaders.length || !isParty || room.isClean.value) return null;
  return (
    <section class="mx-3 mb-1 shrink-0 animate-pop-in rounded-chip bg-[#FFFDF1] px-2 py-1 font-semibold text-2xs text-deep [@media(height<660px)]:hidden">
      <h2>{lookupMessage('channel_hourly_ranking_top_3_title')}</h2>
      <div class="grid grid-cols-3 gap-2">
        {leaders.map(({ channelId, channelName }, index) => (
          <button
            key={channelId}
            type="button"
            class="pressable touch-target flex h-7 min-w-0 items-center gap-1 text-start"
            onClick={() => channelId !== room.id && void lookInto(channelId)}
          >
            <Picture name={`assets/channel/hours_rank_${(index + 1) as 1 | 2 | 3}.webp`} class="size-4.5 shrink-0" />
            <AvatarImage uid={channelId} url={avatarUrl('channel', channelId, '')} size={20} class="shrink-0 rounded-sm" />
            <span dir="auto" class="min-w-0 flex-1 truncate">
              {channelName}
            </span>
          </button>
        ))}
      </div>
    </section>
  );
}

/**
 * Place and delay come from the index alone, so a new render moves no coin. Drop 2 stands at 122 %
 * 96 = 26% and waits 1240 ms, drop 3 at 87% and 1190 ms.
 */
const DROPS = 18;

/** Coins fall in the room that was the first of all in the last hour. */
export function HourRain({ room }: { room: Room }) {
  if (!room.hourRank.isRaining.value) return null;
  return (
    <div class="pointer-events-none absolute inset-0 overflow-hidden motion-reduce:hidden">
      {Array.from({ length: DROPS }, (_, drop) => (
        <span
          key={drop}
          class="absolute top-0 animate-fall"
          style={{ insetInlineStart: `${(drop * 61) % 96}%`, animationDelay: `${(drop * drop * 310) % 1600}ms` }}
        >
          <Picture name="assets/ladder_players/ic_gold_coin.webp" class={drop % 3 ? 'size-6' : 'size-9'} />
        </span>
      ))}
    </div>
  );
}
