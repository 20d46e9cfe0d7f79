/*
 * Shows a customer how the search for a companion goes. While nobody has answered, there is the
 * customer's own picture in an animation and, if known, how many companions were told; as soon as
 * someone offers, a row of cards to swipe through takes its place. The state comes from the quick
 * order's signals, so the view changes by itself. A card leads to the companion's skill, or to
 * confirming an order that carries the id of the quick order along.
 */
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { GenderSign } from '#features/people/GenderSign';
import { VoiceNote } from '#features/posts/VoiceNote';
import { lookupMessage } from '#l10n';
import type { Companion } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { formatCompactNumber } from '#ui/tell/compactNumber';
import { Stars } from '../skills/Stars';
import { SkillPriceText, SkillTags } from '../skills/skillFacts';
import { type QuickOrder, wishesText } from './quickOrder';

/** The person in the middle of widening circles. */
export const MatchingPicture = ({ size, avatar }: { size: number; avatar: number }) => (
  <div class="relative mx-auto grid place-items-center" style={{ width: size, height: size }}>
    <Picture name="assets/lottie/ladder_players/matching/data.json" class="absolute size-full" />
    <AvatarImage uid={currentUserId.value} size={avatar} class="relative rounded-full" />
  </div>
);

/** What was wished for, and who has offered to play. */
export function Matching({ order }: { order: QuickOrder }) {
  // Must be rendered only while there is a matching, as its absence isn't handled here. Reading
  // the signal subscribes the component, so new companions appear without further work. The inner
  // order is needed as soon as there is one companion, because each card passes its id on. A count
  // of 0 online leaves the line above the picture blank instead of announcing nobody.
  const matching = order.matching.value!;
  // When this comes out empty, the bubble is left out altogether.
  const text = wishesText(matching);
  return (
    <div class="flex min-h-0 flex-1 flex-col items-center gap-4 overflow-y-auto px-4 pt-2 pb-6">
      {text && <p class="line-clamp-3 w-full rounded-chip bg-white/20 px-3 py-2 text-center text-sm">{text}</p>}
      {matching.companions.length ? (
        <ul class="scrollbar-none -mx-4 flex w-[calc(100%+32px)] flex-1 snap-x snap-mandatory items-start gap-2.5 overflow-x-auto px-10">
          {matching.companions.map((companion) => (
            <Offer key={companion.uid} companion={companion} orderId={matching.order!.orderId} />
          ))}
        </ul>
      ) : (
        <>
          <p class="line-clamp-2 text-center text-sm">
            {order.companionsOnline.value > 0 && lookupMessage('quick_order_playmates_told', { n: order.companionsOnline.value })}
          </p>
          <div class="pt-8">
            <MatchingPicture size={301} avatar={100} />
          </div>
        </>
      )}
    </div>
  );
}

/** A companion who is free to play now. */
function Offer({ companion: { uid, userInfo, accompany }, orderId }: { companion: Companion; orderId: string }) {
  // Without skill data each field is undefined and the card still renders: tags fall back to empty
  // lists, power to 0, the completed orders to 0, and intro and voice note are dropped. The voice
  // note stands beside the tappable area, not inside it, so that playing it doesn't open the skill
  // page as well. The uid and the collection id together name the skill, both for that page and
  // for the order.
  const { collectionId: id, audio, intro, skillPrice, orderDescription } = accompany ?? {};
  // Scores come as twice the number of stars: 9 is drawn as 4.5. A missing score counts as 0, and
  // a negative one is raised to 0 before halving, so the stars never get a value below zero.
  const score = Math.max(0, orderDescription?.totalScore ?? 0) / 2;
  return (
    <li class="grown-in-view relative w-[calc(100cqw-80px)] shrink-0 snap-center overflow-hidden rounded-sheet bg-white text-deep">
      <TapGuard class="block w-full" onTap={() => void openPage('ladderPlayers/skillDetail', { uid, collectionId: id })}>
        <span class="relative block h-[36dvh] min-h-40">
          <AvatarImage uid={uid} size={320} class="absolute! inset-0 size-full!" />
          <span class="absolute inset-x-0 bottom-0 flex items-center gap-1 bg-linear-to-t from-black/80 to-transparent ps-2 pe-28 pt-6 pb-2.5 text-base text-white">
            <GenderSign gender={userInfo?.gender} class="size-4" />
            <bdi class="line-clamp-2 text-start">{userInfo?.nickname}</bdi>
          </span>
        </span>
        <span class="flex flex-col gap-1.5 px-3 pt-3">
          <SkillTags
            opsTagList={accompany?.opsTags ?? []}
            skillTagList={accompany?.skillTags ?? []}
            primaryTag={accompany?.primaryTag ?? []}
            power={accompany?.mlbbPower ?? 0n}
          />
          {intro?.input && (
            <span dir="auto" class="line-clamp-2 text-start text-deep/70 text-xs">
              {intro.input}
            </span>
          )}
          <span class="flex flex-col gap-3 rounded-card-small bg-fill px-2.5 py-2 text-xs">
            <span class="flex flex-wrap items-center gap-2">
              {lookupMessage('ladder_player_detail_price')} <SkillPriceText price={skillPrice} />
            </span>
            <span class="flex items-center gap-1">
              {lookupMessage('accompany_comments_star_text')}: <Stars score={score} />
              <span class="text-2xs text-gold">({formatCompactNumber(orderDescription?.completeOrder ?? 0)})</span>
            </span>
          </span>
        </span>
      </TapGuard>
      {audio?.url && (
        <span class="absolute inset-e-2 top-[36dvh] -translate-y-11 rounded-full bg-white/80">
          <VoiceNote address={audio.url} seconds={audio.long} compact />
        </span>
      )}
      <div class="p-3">
        <CapsuleButton
          wide
          class="bg-deep! text-white!"
          onPress={() => void openPage('orderConfirm', { id, uid, from_function: 'quickorder', flashOrderId: orderId })}
        >
          {lookupMessage('ladder_players_order')}
        </CapsuleButton>
      </div>
    </li>
  );
}
