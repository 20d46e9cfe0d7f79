import { useEffect } from 'preact/hooks';
import { logInfo } from '#core/log';
import type { PkSide } from '#core/pkSides';
import type { PkChannel } from '#proto/topic_channel/pk_pb';
import { formatCharm } from '#ui/compactNumber';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import { pkClock } from '../pk/PkBoard';
import type { Room } from '../room';

/** The two rooms that play against each other. A tap on one shows who gave there. */
export function BattleStrip({ room }: { room: Room }) {
  const { running, secondsLeft, settle } = room.battle;
  const info = running.value;
  const isDue = info !== undefined && secondsLeft.value === 0;
  useEffect(() => {
    if (!isDue) return undefined;
    const timer = setTimeout(() => {
      settle(info.pkId).catch((error) => logInfo('channel_live_manager', `getPkResult failed at ${error}`));
    }, 1000);
    return () => clearTimeout(timer);
  }, [isDue]);
  if (!info?.fromChannel || !info.toChannel) return null;
  const sum = Number(info.fromChannel.score + info.toChannel.score);
  const part = sum ? Number(info.fromChannel.score) / sum : 0.5;
  const open = (side: PkSide) => () =>
    void import('../pk/PkGivers').then(({ openPkContribution }) => openPkContribution(room, side, info.pkId));
  return (
    <section class="relative mx-3 mb-1 flex h-12 shrink-0 overflow-hidden rounded-card-small bg-linear-to-b from-team-red to-team-red-deep text-white">
      <span
        class="absolute inset-y-0 inset-s-0 bg-linear-to-b from-team-blue to-team-blue-deep transition-[width] duration-300"
        style={{ width: `clamp(25%, ${part * 100}%, 75%)` }}
      />
      <Side channel={info.fromChannel} onTap={open('left')} />
      <span class="relative flex w-14 shrink-0 flex-col items-center justify-center">
        <Picture name="assets/lottie/pk_game/pk_gameing/data.json" class="size-6" />
        <span role="timer" class="text-2xs tabular-nums">
          {pkClock(secondsLeft.value)}
        </span>
      </span>
      <Side channel={info.toChannel} onTap={open('right')} reverse />
    </section>
  );
}

const Side = ({ channel, onTap, reverse }: { channel: PkChannel; onTap: () => void; reverse?: boolean }) => (
  <button
    type="button"
    class={`pressable relative flex min-w-0 flex-1 items-center gap-2 px-2 text-xs ${reverse ? 'flex-row-reverse text-end' : 'text-start'}`}
    onClick={onTap}
  >
    <AvatarImage uid={channel.channelId} url={avatarUrl('channel', channel.channelId, '')} size={32} class="rounded-chip" />
    <span class="min-w-0">
      <span class="block truncate text-2xs">
        <bdi>{channel.channelName}</bdi>
      </span>
      <b>{formatCharm(channel.score)}</b>
    </span>
  </button>
);

/** A battle begins, or somebody gives first, for all to see. */
export function BattleCelebration({ room: { battle } }: { room: Room }) {
  const what = battle.celebration.value;
  useEffect(() => {
    const timer = what && setTimeout(battle.endCelebration, what.lengthMs);
    return () => clearTimeout(timer);
  }, [what]);
  if (!what) return null;
  return (
    <div role="status" class="pointer-events-none absolute inset-0 grid place-items-center bg-black/60">
      {what.kind === 'start' ? (
        <div class="relative grid animate-pop-in place-items-center">
          <Picture name="assets/lottie/pk_game/pk_game_start/data.json" class="size-80" />
          <div class="absolute inset-x-0 bottom-8 flex justify-between px-6 text-white">
            {[what.info.fromChannel, what.info.toChannel].map(
              (channel) =>
                channel && (
                  <span key={channel.channelId} class="flex w-28 flex-col items-center gap-1 text-center text-xs">
                    <AvatarImage uid={channel.channelId} url={avatarUrl('channel', channel.channelId, '')} size={64} class="rounded-card" />
                    <span dir="auto" class="line-clamp-2">
                      {channel.channelName}
                    </span>
                  </span>
                ),
            )}
          </div>
        </div>
      ) : (
        <div class="relative grid animate-pop-in place-items-center">
          <Picture name="assets/lottie/pk_game/pk_game_first_gift/data.json" class="size-50" />
          <AvatarImage uid={what.uid} size={56} class="absolute! bottom-4 rounded-full border-2 border-white" />
        </div>
      )}
    </div>
  );
}
