import { Gender, TabType } from '#proto/core/enums_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import { kindOf } from './roomFacts';

const SHOWN = 5;
const circle = 'grid size-4 shrink-0 place-items-center overflow-hidden rounded-full';

/**
 * How full the first seats of a room are: who sits there, or for games that somebody does. How many there are in all
 * stands beside them where not all are shown, or where it is `counted` anyway.
 */
export function SeatHolders({ room, counted }: { room: TopicChannelItem; counted?: boolean }) {
  const { micCount = 0, onMicCount = 0, onMicUsers = [] } = room.channelInfo ?? {};
  const isGame = kindOf(room) === TabType.MINI_GAME;
  const people = onMicUsers.slice(0, Math.min(SHOWN, micCount, onMicCount));
  return (
    // In a narrow tile the last figures wrap out of sight.
    <span class="flex h-4 min-w-0 grow basis-0 flex-wrap gap-x-0.5 overflow-hidden" aria-hidden="true">
      {Array.from({ length: Math.min(SHOWN, micCount) }, (_, place) => {
        const person = people[place];
        if (!person) {
          return (
            <span key={place} class={`${circle} bg-current/20 ${isGame ? '' : 'border border-current/30'}`}>
              <Picture
                name={isGame ? 'assets/home/ic_avatar_holder_disable.webp' : 'assets/home/ic_home_vacancy_add.webp'}
                class="size-2"
              />
            </span>
          );
        }
        const isWoman = person.gender === Gender.FEMALE;
        return isGame ? (
          <span key={place} class={`${circle} ${isWoman ? 'bg-pink' : 'bg-link'}`}>
            <Picture name="assets/home/ic_avatar_holder.webp" class="size-2" />
          </span>
        ) : (
          <img
            key={place}
            src={avatarUrl('user', person.uid, '', { size: 'small' })}
            alt=""
            loading="lazy"
            draggable={false}
            class={`${circle} border border-white`}
          />
        );
      })}
      {(counted || micCount > SHOWN) && (
        <b class="grid h-4 min-w-4 place-items-center rounded-full bg-deep px-1 text-2xs leading-none text-white">
          {onMicCount}/{micCount}
        </b>
      )}
    </span>
  );
}
