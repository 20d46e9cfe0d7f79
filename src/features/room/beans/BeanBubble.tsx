import { useSignal, useSignalEffect } from '@preact/signals';
import type { CSSProperties } from 'preact';
import { useEffect, useMemo } from 'preact/hooks';
import { pushRouteLink, topPage } from '#core/pages';
import { createScope } from '#core/scope';
import { currentUserId } from '#core/session';
import type { HowOften } from '#core/store/howOften';
import { track } from '#core/tracking/track';
import { lookupMessage } from '#l10n';
import { ChannelType } from '#proto/core/enums_pb';
import { Animation } from '#ui/animation/Animation';
import { showInTurn } from '#ui/overlay';
import { isFirstEvening } from '#ui/overlay/pace';
import { Picture } from '#ui/pictures/Picture';
import { formatShort } from '#ui/tell/compactNumber';
import { ProgressRing } from '#ui/tell/ProgressRing';
import { hasPlaceForActivities } from '../activities/activities';
import type { Room } from '../room';
import { type Beans, createBeans, isLocked, stageOf } from './beans';
import { useDocking } from './useDocking';

const SIZE = { width: 64, height: 76 };
/** What stays free for the bars above and below; on shorter screens less, since the tasks of the day stand right above. */
const FREE = { top: 88, bottom: 'clamp(68px, 100dvh - 730px, 138px)' };
/** Beside a game the button that opens the whole chat stands there, and what a tournament has above its chat pushes the tasks down. */
const FREE_LOWER = { ...FREE, bottom: 68 };

const onceADay: HowOften = { key: 'gold_bean_offered', nights: 1 };

/** The golden beans that one earns by staying. Dragged to a side, it stays there. */
export default function BeanBubble({ room }: { room: Room }) {
  const scope = useMemo(() => createScope('golden beans'), [room]);
  useEffect(() => () => scope.end(), [scope]);
  const beans = useMemo(() => createBeans(room.id, scope), [scope]);
  const open = async () => {
    if (!beans.link.peek()) return;
    track('click_gold_bean_widget');
    await pushRouteLink(beans.link.peek());
    await beans.refresh();
  };
  const { daily } = beans;
  useEffect(() => {
    if (!daily.value) return;
    // Others wait for who has joined a game and is about to press "Start".
    const hasJoinedGame = () => room.game.set.peek()?.players.some(({ uid }) => uid === currentUserId.peek());
    const when = () =>
      !isFirstEvening() && !scope.ended && daily.peek() !== undefined && topPage.peek()?.name === 'channel_live' && !hasJoinedGame();
    const offer = async () => (await import('./offerBeans')).offerBeans(daily.peek()!, open);
    void showInTurn(offer, { ...onceADay, as: 'beans', when });
  }, [daily.value]);
  // Over a match it would lie on what the players press. They earn all the same.
  if (!beans.standing.value || room.game.isPlaying(currentUserId.value)) return null;
  if (hasPlaceForActivities(room) && !room.activities.isOpen.value) return null; // they grow all the same
  const isLower = room.game.set.value !== undefined || room.info.type === ChannelType.COMPETITION;
  return <Bubble beans={beans} free={isLower ? FREE_LOWER : FREE} onOpen={open} />;
}

function Bubble({ beans, free, onOpen }: { beans: Beans; free: CSSProperties; onOpen: () => Promise<void> }) {
  const docking = useDocking(SIZE);
  /** The round whose beans fall into the bubble now */
  const falling = useSignal(0);
  useSignalEffect(() => {
    falling.value = beans.earned.value;
  });

  const standing = beans.standing.value!;
  const stage = stageOf(standing);
  const waiting = Number(standing.unclaimedRewardAmount);
  const amount = waiting + (stage === 'stay' ? Number(standing.tierProgressReward) : 0);
  const isFull = waiting > 0 && !standing.tiers.some(isLocked);
  return (
    <div ref={docking.layer} dir="ltr" class="pointer-events-none absolute inset-x-0 [@media(height<660px)]:hidden" style={free}>
      <button
        type="button"
        aria-label={`${lookupMessage(waiting ? 'gold_bean_reward_button' : 'profile_home_tab_earn_title')}: ${amount}`}
        class={`pointer-events-auto absolute grid touch-none content-start justify-items-center ${docking.isHeld() ? '' : 'transition-[left,top] duration-300'}`}
        style={docking.style}
        {...docking.events}
        onClick={() => !docking.isHeld() && void onOpen()}
      >
        <ProgressRing part={stage === 'done' ? 0 : isFull ? 1 : beans.part.value} class="size-14 rounded-full bg-black/50 text-[#ffd540]">
          <span class={`flex flex-col items-center font-bold text-2xs text-white leading-none ${stage === 'done' ? 'opacity-60' : ''}`}>
            {stage === 'done' ? (
              lookupMessage('gold_bean_status_tomorrow')
            ) : stage === 'bet' && !waiting ? (
              <span dir="auto">
                {lookupMessage('gold_bean_status_bet')} <bdi>+{formatShort(Number(standing.firstBet?.rewardAmount ?? 0n))}</bdi>
              </span>
            ) : (
              formatShort(amount)
            )}
            <Picture name="assets/channel/red_pack_gold_bean.png" class="mt-0.5 size-6" />
          </span>
        </ProgressRing>
        {falling.value > 0 && (
          <Animation
            key={falling.value}
            name="assets/lottie/channel/user_bean_award_anim/data.json"
            loop={false}
            onComplete={() => {
              falling.value = 0;
            }}
            class="absolute -top-8 size-10"
          />
        )}
        {/* On the first evening the number is enough: the own room has proposals of its own. */}
        {waiting > 0 && stage !== 'done' && !isFirstEvening() && (
          <span class="-mt-1 max-w-full truncate rounded-full bg-gold-pale px-2 py-0.5 font-semibold text-2xs text-on-gold">
            {lookupMessage('gold_bean_reward_button')}
          </span>
        )}
      </button>
    </div>
  );
}
