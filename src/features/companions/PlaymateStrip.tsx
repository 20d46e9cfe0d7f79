/*
 * Fills a strip either with the person's waiting orders or with companions for hire. Waiting
 * orders come first and need no request here; the list of companions is fetched only when there
 * are none. From a companion's card one can go to the skill page or straight to the order
 * confirmation.
 */
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { lookupMessage } from '#l10n';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { useFetched } from '#ui/lists/useFetched';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { CompanionFace } from './CompanionFace';
import { DiscountBar } from './orders/DiscountBar';
import { OrderCard } from './orders/OrderCard';
import { waitingOrderIds } from './orders/waitingOrderIds';
import { Rating } from './skills/Stars';
import { percentOff, SkillPriceText } from './skills/skillFacts';

/**
 * Both forms of the strip take the same title and class, so the place that embeds it need not know
 * which one appears.
 */
interface PlaymateStripProps {
  title: string;
  class?: string;
}

/** Orders that wait for the person; without any, people who can be hired to play, or nothing when there are none. */
export function PlaymateStrip({ title, class: className = '' }: PlaymateStripProps) {
  const waiting = waitingOrderIds.value;
  // The fetching sits in a component of its own, so `getSkillList` is not called while orders are
  // waiting.
  if (!waiting.length) return <Playmates title={title} class={className} />;
  // Each order takes the full width and snaps into place, so one is seen at a time.
  return (
    <section class={className}>
      <h3 class="px-4 font-bold text-sm">{title}</h3>
      <ul class="scrollbar-none flex snap-x snap-mandatory overflow-x-auto">
        {waiting.map((orderId) => (
          <li key={orderId} class="min-w-full snap-center">
            <OrderCard orderId={orderId} />
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * Shared by the face and the text below it, so that both lead to the same skill page.
 */
const openOffer = (uid: bigint, collectionId: string) => void openPage('ladderPlayers/skillDetail', { uid, collectionId });

function Playmates({ title, class: className }: PlaymateStripProps) {
  const answer = useFetched(() => unaryCall(GameAccompany.method.getSkillList, {}, { silent: true }));
  // Covers an answer that is not there yet as well as an empty list, which also makes the access
  // to the first entry below valid.
  if (!answer?.skillCover.length) return null;
  // The first companion's price stands for the whole strip: its discount and expiry feed the one
  // bar above the cards.
  const offer = answer.skillCover[0]!.currentSkillIntroduction?.price;
  // The expiry is a bigint in seconds and is turned into milliseconds to match `Date.now()`: 5n
  // becomes 5000. A missing one becomes 0, which lies in the past, so the bar stays away.
  const until = Number(offer?.couponExpireAt ?? 0n) * 1000;
  // Each card relies on its entry having a `currentSkillIntroduction`. The key is the skill's id
  // and not the person's, so somebody listed with two different skills would not cause a duplicate
  // key.
  return (
    <section class={className}>
      <h3 class="px-4 pb-2 font-bold text-sm">{title}</h3>
      {until > Date.now() && (
        <div class="px-4 pb-2">
          <DiscountBar percent={percentOff(offer?.discount)} until={until} />
        </div>
      )}
      <div class="scrollbar-none flex gap-3 overflow-x-auto px-4 pt-1 pb-2">
        {answer.skillCover.map(({ uid, nickname, currentSkillIntroduction: skill }) => (
          <div key={skill!.skillId} class="flex w-32 shrink-0 flex-col items-center gap-1.5">
            <CompanionFace uid={uid} name={nickname} onTap={() => openOffer(uid, skill!.collectionId)}>
              <OnlineAvatar uid={uid} size={56} />
            </CompanionFace>
            <TapGuard class="flex w-full flex-1 flex-col items-center gap-1" onTap={() => openOffer(uid, skill!.collectionId)}>
              <bdi class="max-w-full truncate text-xs">{nickname}</bdi>
              <span class="max-w-full truncate text-2xs text-ink-quiet">{skill!.skillLocalizedName}</span>
              <Rating skill={skill!} />
              <span class="*:justify-center">
                <SkillPriceText price={skill!.price} />
              </span>
            </TapGuard>
            <CapsuleButton
              size="small"
              class="max-w-full"
              onPress={() =>
                void openPage('orderConfirm', {
                  id: skill!.collectionId,
                  uid,
                  from: 'from_skill_info',
                  from_function: 'LadderChattingLimitWidget',
                })
              }
            >
              {lookupMessage('ladder_player_place_an_order')}
            </CapsuleButton>
          </div>
        ))}
      </div>
    </section>
  );
}
