/*
 * Shows one game card of the other person above a conversation, along with praise tags and
 * reasons, or nothing at all when there is no card to show. The profile comes through
 * usePeerProfile, and its game tags are put in order against one's own to pick that card. The
 * upper part opens the card in full, while a button in its corner leads to the person's page.
 */
import { openPage } from '#core/pages';
import { myProfile } from '#features/account';
import { Reasons } from '#features/contacts/Reasons';
import { GenderSign } from '#features/people/GenderSign';
import { pictureOfGame } from '#features/people/gamePictures';
import { PraiseTags } from '#features/people/PraiseTags';
import { sharedFirst } from '#features/profile/gameCards/gameCard';
import { openGameCard } from '#features/profile/gameCards/openGameCard';
import { PlayerFacts } from '#features/profile/gameCards/PlayerFacts';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { usePeerProfile } from './peerProfile';

/**
 * PlayerFacts gets this as its limit. In the grid of three columns, five facts fill one row and
 * two cells of the next.
 */
const MOST_FACTS = 5;

/** Stands over the first message of a conversation: how the other one plays, and why the two may get on. */
export function PeerGameCard({ uid }: { uid: bigint }) {
  const profile = usePeerProfile(uid);
  // Until the profile is there, an empty list stands in for its tags. Reading myProfile.value here
  // also renders the card again when one's own profile changes.
  const [card] = sharedFirst(profile?.gameTags ?? [], myProfile.value?.gameTags);
  // Without a card the whole section goes, PraiseTags and Reasons included, though those need only
  // the uid.
  if (!card) return null;
  const picture = pictureOfGame(card.id);
  return (
    <section class="relative mx-4 mt-4 flex shrink-0 flex-col rounded-card bg-surface">
      <TapGuard class="flex flex-col gap-2 px-3 pt-3 pb-1" onTap={() => openGameCard(card, uid)}>
        <span class="flex items-center gap-1.5 pe-20 font-semibold text-xs">
          {picture && <Picture name={picture} class="size-5.5 rounded-full" />}
          {card.localizedName}
          <GenderSign gender={profile?.userInfo?.gender} class="size-3.5" />
        </span>
        <PlayerFacts card={card} most={MOST_FACTS} onWhite class="w-full grid-flow-row! grid-cols-3" />
      </TapGuard>
      <button
        type="button"
        class="pressable touch-target absolute inset-e-3 top-3 flex min-h-5.5 items-center gap-1 rounded-full bg-deep px-2 font-semibold text-2xs text-white"
        onClick={() => void openPage('myHome', { uid })}
      >
        <Picture name="assets/im/im_profile_entrance.webp" class="size-3" />
        {lookupMessage('game_orc_profile')}
      </button>
      <PraiseTags uid={uid} class="px-3 py-1" />
      <Reasons uid={uid} />
    </section>
  );
}
