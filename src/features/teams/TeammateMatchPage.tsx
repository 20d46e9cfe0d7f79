/*
 * Lets someone go through recommended players by dragging the top card, pressing a button or
 * judging a profile. The matching object holds the players and the loading state, while the card
 * stack holds the movement; they are joined by two callbacks, one for the answer and one for
 * taking the thrown card off the list. When that list changes, the pile is drawn again with the
 * next player first. Once it is empty, the page offers to unlock more players or shows a loading,
 * empty or failed state.
 */
import { useEffect, useLayoutEffect, useMemo, useRef } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { offerNearbyOn } from '#features/home/nearby/city';
import { GenderSign } from '#features/people/GenderSign';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import type { DailyRecommendUser } from '#proto/friendship/recommendations_pb';
import { LoadingView, StatePlaceholder } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { createCardStack } from './cardStack';
import { MatchCard } from './MatchCard';
import { createMatching } from './matching';

/**
 * One card more than there are scales: the fourth lies exactly behind the third, so a card is
 * already in place when the top one leaves.
 */
const SHOWN_CARDS = 4;
const SCALES = [1, 0.98, 0.95];

/** The players of the day as a pile of cards: to the right greets one, to the left shows the next. */
export default function TeammateMatchPage({ parameters: { collectionId = '' }, page }: PageProps<'home/teammateV2'>) {
  useEffect(() => offerNearbyOn('homepage_teammate', page), []);
  // Both are made together and once, because the stack keeps the callbacks of this very matching.
  // Made anew on a later render, they would lose the loaded players and any drag under way.
  // Loading starts here as well, with the collection of the first render.
  const { matching, stack } = useMemo(() => {
    const made = createMatching(collectionId);
    void made.load();
    return { matching: made, stack: createCardStack({ onThrow: made.answer, onGone: made.removeTop }) };
  }, []);
  const { state, players, more, load } = matching;
  // The top card is not counted as left: 5 players give 4, and 1 gives 0. The lower bound keeps an
  // empty list from counting as -1.
  const left = Math.max(0, players.value.length - 1);
  return (
    <div class="relative flex size-full flex-col text-white [--top-bar-ground:transparent]">
      <Picture name="assets/teammate/bg_match.webp" fit="fill" class="absolute size-full" />
      <div class="relative flex min-h-0 flex-1 flex-col pb-[max(24px,env(safe-area-inset-bottom))]">
        <div class="in-room contents">
          <ThemedTopBar title={lookupMessage('teammate_matching_page_title')} />
        </div>
        <p class="h-8 text-center text-white/70 text-xs">
          {state.value === 'ready' && lookupMessage('teammate_matching_page_subtitle', { count: left })}
        </p>
        {players.value.length > 0 ? (
          <>
            <Pile players={players.value} stack={stack} />
            <div class="flex justify-center pt-14 [@media(max-height:699px)]:pt-3">
              <CapsuleButton
                look="outline"
                class="border-white! text-white!"
                icon={<Picture name="assets/play_wall/refresh.webp" class="size-5" />}
                onPress={() => stack.throwTop(false)}
              >
                {lookupMessage('next_one')}
              </CapsuleButton>
            </div>
          </>
        ) : state.value === 'ready' && more.value.length > 0 ? (
          <OneMore matching={matching} />
        ) : (
          <div class="mx-6 mb-26 grid min-h-0 flex-1 place-items-center rounded-sheet bg-white text-deep">
            {state.value === 'loading' && <LoadingView />}
            {state.value === 'ready' && <Vacancy title={lookupMessage('teammate_matching_not_times_tips')} />}
            {state.value === 'failed' && (
              <Vacancy title={lookupMessage('home_select_person_empty')} action={lookupMessage('page_retry')} onAction={load} />
            )}
          </div>
        )}
      </div>
    </div>
  );
}

/**
 * Serves both the empty and the failed state; the caller hands over an action just for the failed
 * one, where loading again is offered.
 */
const Vacancy = (props: { title: string; action?: string; onAction?: () => unknown }) => (
  <StatePlaceholder picture="assets/teammate/vacancy.webp" class="text-deep/70" {...props} />
);

/**
 * With fewer real players than this, the row of faces is filled up from other user ids.
 */
const LEAST_FACES = 5;

/** There are more players for who says how they play. */
function OneMore({ matching: { more, faces, unlock } }: { matching: ReturnType<typeof createMatching> }) {
  // Players without user info drop out here, as an empty array adds nothing in flatMap.
  const real = more.value.flatMap(({ userInfo }) => userInfo ?? []);
  // With 2 real players 3 faces are added, with 6 none. The lower bound matters: slice(0, -1)
  // would otherwise take all faces but the last. Fillers have just an id, so their gender is left
  // undefined.
  const fillers = faces.value.slice(0, Math.max(0, LEAST_FACES - real.length)).map((uid) => ({ uid, gender: Gender.GENDER_UNDEFINED }));
  return (
    <div class="relative mx-6 mb-26 min-h-0 flex-1">
      <span class="absolute inset-x-3 inset-y-0 translate-y-2.5 rounded-sheet bg-white/50" />
      <div class="relative flex size-full flex-col items-center justify-center gap-5 rounded-sheet bg-white px-6 text-center text-deep">
        <h2 class="font-bold text-xl">{lookupMessage('teammate_one_more_title')}</h2>
        <ul class="scrollbar-none flex max-w-full gap-2 overflow-x-auto">
          {[...real, ...fillers].map(({ uid, gender }) => (
            <li key={uid} class="relative shrink-0">
              <AvatarImage uid={uid} size={48} />
              <GenderSign gender={gender} class="absolute end-0 bottom-0 size-4" />
            </li>
          ))}
        </ul>
        <p class="text-deep/70 text-sm">{lookupMessage('teammate_one_more_content')}</p>
        <CapsuleButton class="bg-deep! text-white!" onPress={unlock}>
          {lookupMessage('teammate_one_more_button')}
          <Picture name="assets/teammate/general_arrows_right.webp" class="size-4" />
        </CapsuleButton>
      </div>
    </div>
  );
}

type Stack = ReturnType<typeof createCardStack>;

/**
 * Draws the first few players as list items, of which the top one alone takes part in dragging;
 * the rest are inert, out of reach of pointer and keyboard.
 */
function Pile({ players, stack }: { players: readonly DailyRecommendUser[]; stack: Stack }) {
  const pile = useRef<HTMLUListElement>(null);
  useLayoutEffect(() => {
    // Measured once after mounting, before the first paint. The values are written into the
    // stack's own size object, so that it must not be replaced by a new one here.
    Object.assign(stack.size, { width: pile.current!.clientWidth, height: pile.current!.clientHeight });
  }, []);
  // Whoever greets people with the keyboard goes on with the next card.
  const isUsed = useRef(false);
  // When the top card goes, a focused button goes with it and the focus falls back to the body.
  // The first button in the pile then belongs to the new top card. Without isUsed the pile would
  // grab the focus on mounting, and a focus that lies elsewhere on the page is left alone.
  useLayoutEffect(() => {
    if (isUsed.current && document.activeElement === document.body) pile.current!.querySelector('button')?.focus();
  }, [players[0]]);
  const { offset, duration, progress } = stack;
  const { x } = offset.value;
  const start = useRef({ x: 0, y: 0 });
  /** Whoever only taps a face wants to know more of that person; a face can be thrown like the rest of its card. */
  const onFace = useRef(false);
  return (
    <ul
      ref={pile}
      class="relative min-h-0 flex-1 touch-none"
      onFocusIn={() => {
        isUsed.current = true;
      }}
    >
      {players.slice(0, SHOWN_CARDS).map((player, index) => {
        // Places behind the top are numbered 0, 1, 2, 2, which means 0, 10, 20 and 20 pixels down
        // at scales 1, 0.98, 0.95 and 0.95.
        const level = Math.min(index, SCALES.length - 1);
        // The cards behind rise as the top one is moved: at a progress of 1 the second card stands
        // at -10 + 10 = 0 pixels, the height of the top one.
        const lift = index ? progress.value * -10 : 0;
        // The top card leans towards the side it is dragged to, by 15 degrees at a progress of 1.
        // At a progress of 0.5 to the left it is 0.5 * 15 * -1 = -7.5 degrees.
        const turn = index ? 0 : progress.value * 15 * Math.sign(x);
        const transform = `translate(${index ? 0 : x}px, ${lift + level * 10}px) scale(${SCALES[level]}) rotate(${turn}deg)`;
        return (
          <li
            key={player.userInfo?.uid}
            inert={index > 0}
            class="absolute inset-x-6 inset-y-0 overflow-hidden rounded-sheet bg-white text-deep shadow-float"
            style={{
              transform,
              zIndex: SHOWN_CARDS - index,
              transition: duration.value ? `transform ${duration.value}ms ease-out` : 'none',
            }}
            {...(index === 0 && {
              // A press on a button other than a face is left to that button. Anything else
              // captures the pointer, so that the drag goes on when the finger leaves the card. A
              // face is known by its data-face attribute, which counts even when it has no value.
              onPointerDown(event: PointerEvent & { currentTarget: HTMLElement }) {
                const button = (event.target as Element).closest('button');
                onFace.current = button?.dataset.face !== undefined;
                if (button && !onFace.current) return;
                start.current = { x: event.clientX, y: event.clientY };
                event.currentTarget.setPointerCapture(event.pointerId);
              },
              // Without the capture there is no drag: this passes over a hovering mouse and
              // presses that began on an ordinary button.
              onPointerMove(event: PointerEvent & { currentTarget: HTMLElement }) {
                if (event.currentTarget.hasPointerCapture(event.pointerId))
                  stack.drag(event.clientX - start.current.x, event.clientY - start.current.y);
              },
              // The capture ends on lifting the pointer as well as on a cancelled gesture, so
              // every drag is released here. The distance is read before release, which ends the
              // drag. The profile opens without being waited for, so the card is let go at once.
              onLostPointerCapture() {
                const { x, y } = offset.peek();
                if (onFace.current && Math.hypot(x, y) < LARGEST_TAP) void openProfile(player, stack);
                stack.release();
              },
            })}
          >
            <MatchCard player={player} onGreet={() => stack.throwTop(true)} openProfile={() => void openProfile(player, stack)} />
          </li>
        );
      })}
    </ul>
  );
}

/**
 * In pixels, and the limit itself is already a drag: a move of (2, 3) is about 3.6 and opens the
 * profile, one of (3, 3) is about 4.2 and doesn't.
 */
const LARGEST_TAP = 4;

/** More of a player; whoever has made up their mind there throws the card as if they had seen it here. */
async function openProfile({ userInfo }: DailyRecommendUser, { throwTop }: Stack): Promise<void> {
  if (!userInfo) return;
  const { uid, nickname: name, gender } = userInfo;
  // The page gives back an opinion when it is done, so this waits for as long as the profile is
  // open.
  const opinion = await openPage('myHome', { uid, name, gender, isFromPlaymate: true });
  // "like" throws the card as a greeting, "miss" as a pass. Any other result leaves the pile as it
  // is.
  if (opinion === 'like' || opinion === 'miss') throwTop(opinion === 'like');
}
