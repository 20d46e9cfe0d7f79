import { VipLevelTag } from '#features/people/badges';
import { lookupMessage } from '#l10n';
import { Animation } from '#ui/animation/Animation';
import type { Room } from '../room';

/** Somebody rides into the room, across all that is there. */
export function EntranceLayer({ room: { entrances, isClean } }: { room: Room }) {
  const entrance = entrances.current.value;
  if (!entrance || isClean.value) return null;
  const { uid, nickname, vipLevel, ride, content } = entrance;
  const slots = { head1: { image: content.head1 ?? '' }, name1: { text: content.name1 ?? nickname } };
  return (
    <div key={String(uid)} class="pointer-events-none absolute inset-x-0 top-[24%] text-white">
      <Animation
        address={ride.url}
        loop={false}
        slots={slots}
        class="aspect-[375/240] w-full"
        onComplete={entrances.finish}
        onFailed={entrances.finish}
      />
      <p class="mx-auto flex w-fit max-w-[80%] animate-pop-in items-center gap-1.5 rounded-full bg-linear-to-r from-violet to-pink px-3 py-1 text-xs">
        <VipLevelTag level={vipLevel} />
        <span dir="auto" class="truncate font-semibold">
          {nickname}
        </span>
        {lookupMessage('channel_msg_list_enter_room')}
      </p>
    </div>
  );
}
