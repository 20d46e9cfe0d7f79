import { useSignal } from '@preact/signals';
import { memo } from 'preact/compat';
import { useEffect, useRef } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { formatCompactNumber } from '#ui/tell/compactNumber';
import { openUserCard } from '../card/openUserCard';
import { Face, type FaceProps } from '../messages/MessageRow';
import type { Room } from '../room';

/** More faces don't fit, whoever scrolls. */
const MOST = 30;
const FIRST = 4;
/** From one face to the next */
const STEP_PX = 28;

/** The faces of those who listen, for the top of the room: first those who have given most this week. */
export function AudienceStrip({ room }: { room: Room }) {
  const kind = room.info.has('hire') ? 'accompany' : 'user';
  const strip = useRef<HTMLUListElement>(null);
  /** Whoever takes a seat moves all faces behind theirs. So nobody is drawn who can't be seen until somebody scrolls. */
  const drawn = useSignal(FIRST);
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => {
      drawn.value = Math.max(drawn.peek(), Math.ceil(entry!.contentRect.width / STEP_PX) + 1);
    });
    observer.observe(strip.current!);
    return () => observer.disconnect();
  }, []);

  const topGivers = room.info.topGivers.value;
  const placeOf = (uid: bigint) => topGivers.findIndex((giver) => giver.uid === uid);
  const all = room.audience.listeners.value.flatMap(({ member }) => member ?? []);
  const generous = topGivers.flatMap(({ uid }) => all.find((member) => member.uid === uid) ?? []);
  const listeners = [...generous, ...all.filter(({ uid }) => placeOf(uid) < 0)].slice(0, Math.min(drawn.value, MOST));
  return (
    <ul
      ref={strip}
      onScroll={() => {
        drawn.value = MOST;
      }}
      aria-label={lookupMessage('channel_online_list_empty_title')}
      class="scrollbar-none fading-end flex min-w-0 flex-1 gap-1 overflow-x-auto not-empty:min-w-8"
    >
      {listeners.map(({ uid, nickname, gender, tagCollection }) => (
        <li key={uid} class="relative shrink-0">
          <Listener
            room={room}
            uid={uid}
            nickname={nickname}
            gender={gender}
            kind={kind}
            game={tagCollection.length ? room.info.tabLogo.value : ''}
            place={placeOf(uid) + 1}
            coins={topGivers[placeOf(uid)]?.coins}
          />
        </li>
      ))}
    </ul>
  );
}

/** Drawn again only when something about the person changes: the seats change often, and with them who listens. */
interface ListenerProps extends FaceProps {
  room: Room;
  nickname: string;
  /** The sign of the room's game, for who plays it */
  game: string;
  /** Among those who have given most this week; 0 for none */
  place: number;
  coins?: bigint;
}

const places = ['bg-gold', 'bg-[#8D9BB5]', 'bg-[#C9793B]', 'bg-[#C9793B]'];

const Listener = memo(({ room, nickname, game, place, coins = 0n, ...face }: ListenerProps) => (
  <button
    type="button"
    aria-label={nickname}
    class="pressable touch-target flex after:start-0"
    onClick={() => void openUserCard(room, face.uid)}
  >
    <Face {...face} />
    {place === 1 && <Picture name="assets/channel/ico_list_top_weeks.webp" class="absolute inset-e-0 top-0 size-3" />}
    {place > 0 && (
      <span
        class={`absolute inset-x-0 bottom-0 mx-auto w-fit rounded-full px-0.5 font-semibold text-[9px] text-on-gold leading-2.5 ${places[place - 1]}`}
      >
        {formatCompactNumber(coins)}
      </span>
    )}
    {!place && game && <NetworkImageView address={game} class="absolute! inset-x-0 -bottom-1 mx-auto size-3 rounded-sm" />}
  </button>
));
