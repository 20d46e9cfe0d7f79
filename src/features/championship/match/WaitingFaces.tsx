import { useEffect, useState } from 'preact/hooks';
import { RankBadge } from '#features/profile/gameCards/RankBadge';
import type { NoTeamUser } from '#proto/champion/applications_pb';
import { Gender } from '#proto/core/enums_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';

const TURN_MS = 4000;
const placeholders = [0, 1, 2] as const;

/** Where each stands: who has been in front fades, the next one comes forward, and another waits behind them. */
const places = ['opacity-0', '', 'translate-x-14 scale-75 opacity-30 rtl:-translate-x-14'] as const;

/** Those who look for teammates come to the front one after the other; faces without a name fill up where there are few. */
export function WaitingFaces({ players }: { players: readonly NoTeamUser[] }) {
  const [turn, setTurn] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => setTurn((now) => now + 1), TURN_MS);
    return () => clearInterval(timer);
  }, []);
  const faces = [...players, ...placeholders.slice(players.length)];
  return (
    <ul class="relative h-22 w-26">
      {places.map((place, index) => {
        const number = turn + index;
        const face = faces[(number + faces.length - 1) % faces.length]!;
        return (
          <li
            key={number}
            class={`absolute start-0 top-0 origin-left transition duration-1000 motion-reduce:transition-none rtl:origin-right ${place} ${index === 1 ? 'z-1' : ''}`}
          >
            {typeof face === 'number' ? (
              <Picture name={`assets/championship/ic_avatar_placeholder_${face}.webp`} class="size-16 rounded-full ring-2 ring-[#FF3D8C]" />
            ) : (
              <Player player={face} />
            )}
          </li>
        );
      })}
    </ul>
  );
}

const Player = ({ player: { uid, displayInfo } }: { player: NoTeamUser }) => (
  <span class="flex flex-col items-center">
    <AvatarImage
      uid={uid}
      size={64}
      class={`rounded-full ring-2 ${displayInfo?.gender === Gender.FEMALE ? 'ring-[#FF3D8C]' : 'ring-[#4D88FF]'}`}
    />
    <span class="z-1 -mt-3">
      <RankBadge gameId="mobile_legends" uid={uid} />
    </span>
  </span>
);
