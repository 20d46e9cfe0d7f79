/*
 * Draws one companion of the list: photo with presence and level, name, the game offered with its
 * price and tags, a voice note and a button to order. The data comes from a single SkillCover,
 * whose current skill supplies all that concerns the offer. A tap on the text opens that offer; a
 * tap on the photo does so too, unless the companion is in a room, for then CompanionFace leads
 * there. The button goes straight to confirming an order.
 */
import { openPage } from '#core/pages';
import { PresenceMark } from '#features/contacts/OnlineAvatar';
import { GenderSign } from '#features/people/GenderSign';
import { PersonName } from '#features/people/PersonName';
import { VoiceNote } from '#features/posts/VoiceNote';
import { lookupMessage } from '#l10n';
import { flagOf } from '#l10n/countries';
import type { SkillCover } from '#proto/game_accompany/skills_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { CompanionFace } from './CompanionFace';
import { Rating } from './skills/Stars';
import { levelMarks, promisesWin, SkillPriceText, SkillTags, WinMark } from './skills/skillFacts';

/** The photo ends in a slant, towards what is told beside it. */
const slanted = '[clip-path:polygon(0_0,100%_0,calc(100%-5px)_100%,0_100%)] rtl:[clip-path:polygon(0_0,100%_0,100%_100%,5px_100%)]';

/** One companion in the list, with what they offer first. */
export function CompanionRow({ companion }: { companion: SkillCover }) {
  const { uid, nickname, currentSkillIntroduction, userInfo, accompanyLevel } = companion;
  // The exclamation mark only satisfies the type checker. The lines below read from the skill
  // directly, so whoever renders a row must pass a companion that has a current one.
  const skill = currentSkillIntroduction!;
  // Without a level the entry at 0 is looked up, and where the table gives nothing, no mark is
  // drawn over the photo.
  const level = levelMarks[accompanyLevel?.type ?? 0];
  const words = skill.companionDesc?.input;
  // An absent orderConfig leaves openBuyN undefined, which hides the line about the offer; the 0
  // only keeps buyN a number.
  const { openBuyN, buyN = 0 } = skill.orderConfig ?? {};
  // Shared by the photo and the text, so both lead to the same offer.
  const openOffer = () => void openPage('ladderPlayers/skillDetail', { uid, collectionId: skill.collectionId });
  // The voice note and the order button stand outside the areas that open the offer, so pressing
  // them is not also a tap on it. The flag is drawn only for a country of exactly two capital
  // letters: ID passes, while id or a missing country does not. That test also ensures that
  // userInfo is there when flagOf reads from it.
  return (
    <div class="flex items-center gap-3 px-4 py-3">
      <div class="flex min-w-0 flex-1 flex-col items-start gap-1">
        <div class="flex w-full items-center gap-3">
          <CompanionFace uid={uid} name={nickname} onTap={openOffer}>
            <AvatarImage uid={uid} size={84} class={`block rounded-s-card ${slanted}`} style={{ height: '112px' }} />
            <PresenceMark uid={uid} />
            {level && <Picture name={level} class="absolute -start-1 -top-1 size-6" />}
          </CompanionFace>
          <TapGuard class="flex min-w-0 flex-1 flex-col gap-0.5" onTap={openOffer}>
            <span class="flex items-center gap-1 font-semibold text-base">
              {/^[A-Z]{2}$/.test(userInfo?.country ?? '') && <span class="text-sm">{flagOf(userInfo!.country)}</span>}
              <span class="min-w-0 truncate">
                <PersonName uid={uid} name={nickname} />
              </span>
              <GenderSign gender={userInfo?.gender} class="size-4 shrink-0" />
            </span>
            <span class="flex flex-wrap items-center gap-1 text-ink-quiet text-xs">
              {skill.skillLocalizedName}
              {promisesWin(skill) && <WinMark />}
            </span>
            <SkillTags {...skill} class="items-center gap-1" />
            {words && (
              <span class="truncate text-ink-quiet text-xs">
                <bdi class="own-end">“{words}”</bdi>
              </span>
            )}
            <Rating skill={skill} />
            <SkillPriceText price={skill.price} />
            {openBuyN && <span class="text-danger text-xs">{lookupMessage('ladder_order_config_buy_n_send', { n: buyN })}</span>}
          </TapGuard>
        </div>
        {skill.audio?.url && <VoiceNote compact address={skill.audio.url} seconds={skill.audio.long} />}
      </div>
      <CapsuleButton
        size="small"
        class="min-w-16 shrink-0"
        onPress={() => void openPage('orderConfirm', { uid, id: skill.collectionId, from_function: 'playmate_list' })}
      >
        {lookupMessage('ladder_players_order')}
      </CapsuleButton>
    </div>
  );
}
