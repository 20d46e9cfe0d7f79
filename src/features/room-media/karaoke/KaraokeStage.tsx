/*
 * Lays out the karaoke part of a room from the signals of the room's karaoke object. A current
 * turn brings the lights and the lyrics; the singer's place, the announcement of the next singer
 * and the celebrations each decide for themselves whether they have something to show.
 * Celebrations are worked off as a queue: the first is drawn, and the end of its animation removes
 * it.
 */
import { useRef } from 'preact/hooks';
import { currentUserId } from '#core/session';
import type { Room } from '#features/room/room';
import { SeatFollowMark } from '#features/room/seats/marks/SeatFollowMark';
import { SeatAvatar } from '#features/room/seats/SeatAvatar';
import { SeatButton } from '#features/room/seats/SeatButton';
import { lookupMessage } from '#l10n';
import { KtvCurrentInfoRespStatus as Status } from '#proto/topic_channel/ktv_pb';
import { Animation } from '#ui/animation/Animation';
import { Picture } from '#ui/pictures/Picture';
import { MarqueeText } from '#ui/tell/MarqueeText';
import './karaoke.css';
import { ApplauseBar } from './ApplauseBar';
import { LyricStrip } from './LyricStrip';
import { StageBar } from './StageBar';
import { StageLights } from './StageLights';

/**
 * Size of the singer's avatar. The follow mark is placed from it, at 104 - 12 = 92, so both change
 * together.
 */
const SINGER = 104;

/** Where one sings and all others listen: the singer, the words, who waits. */
export function KaraokeStage({ room }: { room: Room }) {
  const { karaoke } = room;
  const turn = karaoke.turn.value;
  // The applause bars draw nothing while nobody sings, but their boxes keep their width, so the
  // singer stays in the middle.
  return (
    <section class="relative isolate flex shrink-0 flex-col gap-1 pb-1">
      {turn && <StageLights />}
      <NextSinger room={room} />
      <div class="flex min-h-40 items-end justify-between px-3">
        <div class="w-12">
          <ApplauseBar karaoke={karaoke} of="gifts" />
        </div>
        <Singer room={room} />
        <div class="w-12">
          <ApplauseBar karaoke={karaoke} of="likes" />
        </div>
      </div>
      {turn && <LyricStrip karaoke={karaoke} />}
      <StageBar room={room} />
      <Celebration room={room} />
    </section>
  );
}

function Singer({ room }: { room: Room }) {
  const { karaoke, shownSeats } = room;
  const [seat] = shownSeats.value;
  const turn = karaoke.turn.value;
  if (!seat) return null;
  // An empty seat while others queue shows just a microphone, without a button. If the queue is
  // empty too, it goes on to the seat button, whose text then invites to sing.
  if (!seat.micUid && karaoke.queue.value.length) return <Picture name="assets/channel/img_ktv_mic.webp" class="size-36" />;
  // Needs the turn as well as the status, because the notice reads the title from it.
  const isCalled = turn && karaoke.status.value === Status.UPCOMING;
  return (
    <div class="relative flex flex-col items-center gap-2">
      <SeatButton room={room} seat={seat} position={0} class="flex flex-col items-center gap-2">
        <SeatAvatar room={room} seat={seat} size={SINGER} />
        <span dir="auto" class="relative max-w-40 truncate font-semibold text-sm">
          {seat.micUid ? seat.userInfo?.nickname : lookupMessage('channel_ktv_default_start_to_sing')}
        </span>
      </SeatButton>
      {seat.micUid > 0n && seat.micUid !== currentUserId.value && <SeatFollowMark uid={seat.micUid} top={SINGER - 12} />}
      {isCalled && (
        <p dir="auto" class="rounded-full bg-white/15 px-3 py-1 text-center text-2xs">
          {lookupMessage('channel_ktv_next_singer_notice')}: {turn.title}
        </p>
      )}
    </div>
  );
}

/** Announces who sings next, while the song nears its end. */
function NextSinger({ room: { karaoke } }: { room: Room }) {
  const next = karaoke.next.value;
  if (!next) return null;
  // The announcement is three messages with two highlighted names between them; without music data
  // the song's name stays empty.
  const name = (text: string) => <b class="text-accent-bright">{text}</b>;
  return (
    <div role="status" class="mx-3 rounded-full bg-white/10 px-3 py-1 text-xs">
      <MarqueeText>
        {lookupMessage('channel_ktv_next_singer_marquee1')} {name(next.nickname)}, {lookupMessage('channel_ktv_next_singer_marquee2')}{' '}
        {name(next.music?.songName ?? '')}, {lookupMessage('channel_ktv_next_singer_marquee3')}
      </MarqueeText>
    </div>
  );
}

/** Fills the room when gifts or likes have reached their goal. */
function Celebration({ room: { gifts, karaoke } }: { room: Room }) {
  const [what] = karaoke.celebrations.value;
  // Remembers across renders which celebration is already running. A large gift that starts in the
  // middle doesn't take it off the screen, while one that is already playing holds back a
  // celebration that hasn't begun.
  const hasBegun = useRef<typeof what>(undefined);
  if (!what || !karaoke.isSinging.value) return null;
  // A large gift fills the screen first.
  if (hasBegun.current !== what && gifts.effects.large.playing.value.length) return null;
  hasBegun.current = what;
  return (
    <div key={karaoke.celebrations.value.length} aria-hidden="true" class="pointer-events-none absolute inset-x-0 top-0 aspect-square">
      <Animation
        name={what === 'gifts' ? 'assets/lottie/channel/mission_flapmic/data.json' : 'assets/lottie/channel/mission_heartbea/data.json'}
        class="size-full"
        loop={false}
        onComplete={() => {
          // Cleared before the list is written, because that write draws this component again.
          // With 'gifts' twice in a row, the second must count as not begun, so that it too waits
          // for a large gift. The shorter list also gives a new key, which starts the animation
          // afresh.
          hasBegun.current = undefined;
          karaoke.celebrations.value = karaoke.celebrations.peek().slice(1);
        }}
      />
    </div>
  );
}
