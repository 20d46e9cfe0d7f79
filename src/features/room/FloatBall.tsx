import { signal, useComputed, useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { openPages, routeStackContains } from '#core/pages';
import { currentUserId } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { HiddenFilm } from '#features/room-media/films/HiddenFilm';
import { isRightToLeft, lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { partOnDemand } from '#ui/partOnDemand';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { currentRoom } from './currentRoom';
import { leaveChannel } from './entry/joining';
import { mayLeaveMatch } from './entry/mayLeave';
import { openRoomByLink } from './index';
import type { Room } from './room';

const GameArea = partOnDemand(() => import('#features/games/GameArea'));

const SHOW_MS = 500;
const SIZE = 56;
/** Pixels from where the press began: less is a tap. */
const DRAG_FROM = 8;

/** Until the ball was dragged for the first time */
const dragMark = createNewMark('ChannelFloatGuide', { ofDevice: true });
const HINT_MS = 3_000;
/** The room whose ball has told it: the hint doesn't come again after each sheet that lay over the ball. */
let hintedFor: Room | undefined;

interface Place {
  atEnd: boolean;
  top?: number;
  bottom?: number;
}
/** Where the person has put the ball; it stays there while the app is open. */
const place = signal<Place | undefined>(undefined);
/** Until then: pages have their round button beneath, for writing a post, say. */
const usualPlace: Place = { atEnd: true, bottom: 168 };
/** "Order" stands at the end of each playmate's line. */
const besideOrders: Place = { ...usualPlace, atEnd: false };
const placeOn: Readonly<Record<string, Place>> = {
  ladderPlayers: besideOrders,
  ladderPlayersV2: besideOrders,
  chat: { atEnd: true, bottom: 244 }, // above the question whether to follow somebody
};

/** Where people fill in a form to its edge, the ball would lie on its switches. */
const forms: readonly string[] = ['create_group'];

function isCovered(): boolean {
  const top = openPages.value.at(-1);
  return top?.look.kind !== 'page' || forms.includes(top.name) || routeStackContains('channel_live');
}

/** The way back into a minimised room. Dropped on the bar at the bottom, it leaves the room. */
export function FloatBall() {
  const isShown = useSignal(false);
  useSignalEffect(() => {
    if (!currentRoom.value || isCovered()) {
      isShown.value = false;
      return;
    }
    const timer = setTimeout(() => {
      isShown.value = true;
    }, SHOW_MS);
    return () => clearTimeout(timer);
  });
  const room = currentRoom.value;
  return (
    <>
      {isShown.value && <Ball />}
      {room?.films.showing.value && !routeStackContains('channel_live') && <HiddenFilm room={room} />}
      {room?.game.isPlaying(currentUserId.value) && !routeStackContains('channel_live') && (
        <div inert class="invisible absolute inset-0 -z-1 flex">
          <GameArea room={room} />
        </div>
      )}
    </>
  );
}

async function leave() {
  if (await mayLeaveMatch()) await leaveChannel();
}

function Ball() {
  const room = currentRoom.value;
  const ball = useRef<HTMLButtonElement>(null);
  const bar = useRef<HTMLDivElement>(null);
  const start = useRef<{ x: number; y: number }>(undefined);
  const isDragged = useSignal(false);
  const isOverBar = useSignal(false);
  const isHintShown = useSignal(false);
  useEffect(() => {
    if (!dragMark.isDue() || hintedFor === room) return;
    hintedFor = room;
    isHintShown.value = true;
    const timer = setTimeout(() => {
      isHintShown.value = false;
    }, HINT_MS);
    return () => clearTimeout(timer);
  }, []);
  if (!room) return null;

  function move(event: PointerEvent) {
    if (!start.current || !ball.current || !event.isPrimary) return;
    const [x, y] = [event.clientX - start.current.x, event.clientY - start.current.y];
    if (!isDragged.value && Math.hypot(x, y) < DRAG_FROM) return;
    isDragged.value = true;
    dragMark.clear(); // who has dragged it once knows how to leave
    ball.current.style.translate = `${x}px ${y}px`;
    isOverBar.value = Boolean(bar.current) && isDroppedOn(ball.current.getBoundingClientRect(), bar.current!.getBoundingClientRect());
  }

  function end({ isPrimary }: PointerEvent) {
    if (!isPrimary) return;
    if (isDragged.value && ball.current) {
      if (isOverBar.value) void leave();
      else snap(ball.current);
      ball.current.style.translate = '';
    }
    start.current = undefined;
    isOverBar.value = false;
    // After the click that ends a drag, which must not open the room.
    setTimeout(() => {
      isDragged.value = false;
    });
  }

  const { atEnd, ...height } = place.value ?? placeOn[openPages.value.at(-1)?.name ?? ''] ?? usualPlace;
  return (
    <>
      <button
        ref={ball}
        type="button"
        aria-label={room.info.name.value}
        class={`pressable absolute z-1 touch-none rounded-full bg-accent p-0.5 shadow-float ${atEnd ? 'inset-e-1' : 'inset-s-1'}`}
        style={{ width: SIZE, height: SIZE, ...height }}
        onClick={() => !isDragged.value && void openFrom(room)}
        onPointerDown={(event) => {
          if (!event.isPrimary) return;
          start.current = { x: event.clientX, y: event.clientY };
          event.currentTarget.setPointerCapture(event.pointerId);
        }}
        onPointerMove={move}
        onPointerUp={end}
        onPointerCancel={end}
      >
        <Face room={room} />
        <span class="absolute -inset-e-0.5 -bottom-0.5 grid size-5 place-items-center rounded-full bg-accent text-on-accent">
          <LoadingMark size={14} />
        </span>
        <bdi class="absolute inset-x-0 top-full mx-auto mt-1 line-clamp-2 w-fit max-w-full break-words rounded-sm bg-surface/80 px-1 text-center font-bold text-[9px] text-ink leading-tight">
          {room.info.name.value}
        </bdi>
      </button>
      {(isDragged.value || isHintShown.value) && (
        <div
          ref={bar}
          class={`pointer-events-none absolute inset-x-0 bottom-0 grid h-16 place-items-center text-sm text-white ${isOverBar.value ? 'bg-danger' : 'bg-deep/80'}`}
        >
          {lookupMessage(isDragged.value ? 'channel_close_float_channel_guide_tip' : 'channel_float_bottom_guide_tips')}
        </div>
      )}
    </>
  );
}

/** Whoever plays a game beside the room finds all of it in the ball; for others it is the way back. */
async function openFrom(room: Room) {
  const { isBallOn, offersBall, openBallSheet } = await import('#features/quick-chats/ball');
  if (isBallOn.peek() && offersBall(room)) void openBallSheet(room);
  else void openRoomByLink(room.id);
}

/** Whom one hears now, else the room itself */
function Face({ room }: { room: Room }) {
  const speaker = useComputed(
    () => room.seats.all.value.find(({ micUid }) => micUid > 0n && room.sound.levelOf(micUid).value >= 1)?.micUid,
  );
  if (speaker.value) return <AvatarImage uid={speaker.value} size={SIZE - 4} class="rounded-full" />;
  return (
    <NetworkImageView address={avatarUrl('channel', room.id, room.info.picture.value)} class="size-full overflow-hidden rounded-full" />
  );
}

/** Lets the ball go to the nearer edge. */
function snap(ball: HTMLElement) {
  const { left, top, width } = ball.getBoundingClientRect();
  const app = ball.offsetParent!.getBoundingClientRect();
  const isRight = left + width / 2 - app.left > app.width / 2;
  place.value = { atEnd: isRight !== isRightToLeft.peek(), top: Math.min(Math.max(top - app.top, 50), app.height - 100) };
}

/** The ball counts as on the bar when half of it is, or when it lies lower. */
function isDroppedOn(ball: DOMRect, bar: DOMRect): boolean {
  const width = Math.min(ball.right, bar.right) - Math.max(ball.left, bar.left);
  const height = Math.min(ball.bottom, bar.bottom) - Math.max(ball.top, bar.top);
  return ball.top > bar.top || (width > 0 && height > 0 && (width * height) / (ball.width * ball.height) >= 0.5);
}
