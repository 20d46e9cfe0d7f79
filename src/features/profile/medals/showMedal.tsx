/*
 * Opens the dialogs that show medals at full size: an event medal with its dates, or the levels of
 * one kind with the progress towards each. Both go through show, which tracks the opening and adds
 * the close button. In Levels the scroll position leads: a button only scrolls the strip, the
 * scroll handler works out the index, and title, progress, date and state follow from it. Large
 * serves both dialogs and fades from the still picture to the animation.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { track } from '#core/tracking/track';
import { isRightToLeft, lookupMessage } from '#l10n';
import { DecorationAttachmentType, type DecorationInfo } from '#proto/decoration/decoration_pb';
import type { AchievementMedalTypeItem } from '#proto/profile/medals_pb';
import { Animation } from '#ui/animation/Animation';
import { showAppDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { isActive, isObtained } from './medals';

/** "2026-12-31", also within a line that runs from right to left */
const dateText = (seconds: bigint) => `\u2066${new Date(Number(seconds) * 1000).toLocaleDateString('sv-SE')}\u2069`;

/**
 * Tracking sits here so that both dialogs report the same event, once for each opening.
 */
function show(content: ComponentChildren): Promise<unknown> {
  track('show_medal_detail_dialog', { from: 'user_medal_page' });
  return showAppDialog(
    (dialog) => (
      <div class="-translate-1/2 absolute top-1/2 left-1/2 flex h-[100cqh] w-[100cqw] flex-col items-center justify-center gap-3 bg-night/90 text-center text-white text-xs">
        {content}
        <CompactIconButton label={lookupMessage('close')} class="mt-4" onPress={() => dialog.close()}>
          <Picture name="assets/my/medal_detail_close_btn.png" class="size-6" />
        </CompactIconButton>
      </div>
    ),
    { name: 'medal_detail', label: lookupMessage('personal_medal_title') },
  );
}

const Title = ({ children }: { children: ComponentChildren }) => (
  <h2 class="flex items-center gap-2 px-6 font-medium text-gold-pale text-xl">
    <Picture name="assets/my/medal_detail_top_star.png" class="size-7.5" />
    <span class="line-clamp-2">{children}</span>
    <Picture name="assets/my/medal_detail_top_star.png" class="size-7.5" />
  </h2>
);

interface LargeProps {
  /**
   * Still picture, shown at first and for good when there is no animation.
   */
  address: string;
  /**
   * Puts the moving background behind the medal. Among levels, only the one in the middle gets it,
   * and only if it is obtained.
   */
  isLit: boolean;
  /** What plays in the picture's place once it is there */
  animation?: string;
}

/**
 * An empty or undefined animation mounts no player, so onReady is never called and the still
 * picture stays.
 */
function Large({ address, isLit, animation = '' }: LargeProps) {
  // Goes from false to true once and never back while mounted.
  const isPlaying = useSignal(false);
  return (
    <span class="relative grid size-59 shrink-0 place-items-center">
      {isLit && <Picture name="assets/lottie/medal_bg_anim/data.json" class="absolute inset-0 size-full" />}
      <span class={`transition-opacity duration-900 ${isPlaying.value ? 'opacity-0' : ''}`}>
        <NetworkImageView address={address} shown={{ width: 202 }} fit="contain" class="relative size-50.5" />
      </span>
      {animation && (
        <Animation
          address={animation}
          class={`absolute! size-50.5 transition-opacity duration-900 ${isPlaying.value ? '' : 'opacity-0'}`}
          onReady={() => {
            // Both layers hang on this one signal, so the picture fades out over the same 900 ms
            // in which the animation fades in.
            isPlaying.value = true;
          }}
        />
      )}
    </span>
  );
}

/** A medal from an event, and how long it is valid. */
export function showActivityMedal(medal: DecorationInfo): Promise<unknown> {
  // Worked out once, when the dialog is opened. A medal that runs out while it is on screen keeps
  // its valid look until it is opened again.
  const isValid = isActive(medal);
  // An expired medal stays still even if it has an animation, and for other attachment types the
  // url is not handed to the player.
  const isMoving = isValid && medal.decorationAttachmentType === DecorationAttachmentType.LOTTIE;
  return show(
    <>
      <Title>{medal.nameId}</Title>
      <div class={isValid ? '' : 'saturate-50'}>
        <Large address={medal.imgUrl} isLit={isValid} animation={isMoving ? medal.url : ''} />
      </div>
      {medal.sourceId && <p class="px-8">{medal.sourceId}</p>}
      <p class="text-white/60">{lookupMessage('medal_detail_get_time', { dateTime: dateText(medal.begin) })}</p>
      <p class="text-white/60">
        {isValid ? lookupMessage('medal_detail_invalid_time', { dateTime: dateText(medal.end) }) : lookupMessage('medal_detail_expired')}
      </p>
      <State isReached={isValid}>{lookupMessage(isValid ? 'medal_detail_obtained' : 'medal_detail_expired')}</State>
    </>,
  );
}

const State = ({ isReached, children }: { isReached: boolean; children: ComponentChildren }) => (
  <strong class={`font-medium text-[17px] ${isReached ? 'text-gold-pale' : 'text-white/50'}`}>{children}</strong>
);

/** The levels of one kind of medals, to be swiped through. */
export const showMedalLevels = (kind: AchievementMedalTypeItem, start: number): Promise<unknown> =>
  show(<Levels kind={kind} start={start} />);

/**
 * Expects start to be an index into the list. With an empty list or an index outside it, nothing
 * is drawn between the dialog's frame and its close button.
 */
function Levels({ kind: { list }, start }: { kind: AchievementMedalTypeItem; start: number }) {
  const strip = useRef<HTMLDivElement>(null);
  const index = useSignal(start);
  // The strip must have exactly one child for each level, in the order of the list, because the
  // child is picked by index. The 'nearest' block keeps the page from moving up or down. Buttons
  // scroll smoothly to a neighbour, but a tap that leads from level 0 to level 2 jumps.
  const goTo = (to: number, behavior: ScrollBehavior) =>
    strip.current?.children[to]?.scrollIntoView({ behavior, inline: 'center', block: 'nearest' });
  // Runs before the first paint, so the strip does not flash its first level when it opens at a
  // later one. It runs once only, since after that the reader decides the position.
  useLayoutEffect(() => void goTo(start, 'instant'), []);
  const medal = list[index.value];
  // Has to stay below the hooks, which must run in the same order at each render.
  if (!medal) return null;
  const { name, source, value: target = 0n } = medal.medalConfig ?? {};
  // Converted to numbers first, as bigint division drops the fraction: 30n / 50n is 0n, but this
  // gives 0.6. A target of 0 gives 0, which draws no bar. When drawn, the share is held between
  // 16/185 and 1: the least width equals the height of the bar, so 1 of 500 still shows as a round
  // dot, and 60 of 50 does not run over.
  const share = target > 0n ? Number(medal.value) / Number(target) : 0;
  return (
    <>
      <Title>{name}</Title>
      <div
        ref={strip}
        class="scrollbar-none flex w-full snap-x snap-mandatory overflow-x-auto px-[calc(50%-118px)]"
        onScroll={({ currentTarget: { scrollLeft } }) => {
          // One level is 236 px wide, the size-59 of Large, and the side padding takes off half of
          // that so that the first and last can be centred. A scrollLeft of 300 gives 1.27, so
          // index 1. From right to left scrollLeft is negative, hence the absolute value, and the
          // minimum keeps a scroll past the end inside the list.
          index.value = Math.min(Math.round(Math.abs(scrollLeft) / 236), list.length - 1);
        }}
      >
        {list.map((level, place) => (
          <div
            key={place}
            class={`shrink-0 snap-center transition-opacity ${place === index.value ? '' : 'opacity-50'} ${isObtained(level) ? '' : 'grayscale'}`}
          >
            <Large
              address={level.medalConfig?.iconUrl ?? ''}
              isLit={isObtained(level) && place === index.value}
              animation={isObtained(level) ? level.medalConfig?.resourceUrl : ''}
            />
          </div>
        ))}
      </div>
      <span class="relative grid h-4 w-46.25 place-items-center overflow-hidden rounded-full bg-white/12">
        {share > 0 && (
          <span
            class="absolute inset-y-0 start-0 rounded-full bg-linear-to-r from-violet to-pink"
            style={{ width: `${Math.min(Math.max(share, 16 / 185), 1) * 100}%` }}
          />
        )}
        <bdi class="relative font-medium">{(isRightToLeft.value ? [target, medal.value] : [medal.value, target]).join('/')}</bdi>
      </span>
      <p class="px-8">{source}</p>
      <p class="min-h-4.5 text-white/60">
        {isObtained(medal) && lookupMessage('medal_detail_get_time', { dateTime: dateText(medal.getTime) })}
      </p>
      <div class="flex h-13 items-center gap-6">
        {list.map((level, place) => (
          <button
            key={place}
            type="button"
            aria-label={level.medalConfig?.name}
            aria-pressed={place === index.value}
            class="pressable grid size-10.5 place-items-center rounded-full border border-white/50 opacity-50 transition-all aria-pressed:size-13 aria-pressed:opacity-100"
            onClick={() => goTo(place, Math.abs(place - index.peek()) > 1 ? 'instant' : 'smooth')}
          >
            <NetworkImageView address={level.medalConfig?.iconUrl ?? ''} shown={{ width: 36 }} fit="contain" class="size-[70%]" />
          </button>
        ))}
      </div>
      <State isReached={isObtained(medal)}>
        {lookupMessage(isObtained(medal) ? 'medal_detail_obtained' : 'medal_detail_not_obtained')}
      </State>
    </>
  );
}
