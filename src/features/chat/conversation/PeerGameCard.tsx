import { Reasons } from '#features/contacts/Reasons';
import { pictureOfGame } from '#features/people/gamePictures';
import { openGameCard } from '#features/profile/gameCards/openGameCard';
import { PlayerFacts } from '#features/profile/gameCards/PlayerFacts';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/TapGuard';
import { usePeerProfile } from './peerProfile';

const MOST_FACTS = 5;

/** Stands over the first message of a conversation: how the other one plays, and why the two may get on. */
export function PeerGameCard({ uid }: { uid: bigint }) {
  const card = usePeerProfile(uid)?.gameTags[0];
  if (!card) return null;
  const picture = pictureOfGame(card.id);
  return (
    <section class="mx-4 mt-4 flex shrink-0 flex-col rounded-card bg-surface">
      <TapGuard class="flex flex-col gap-2 px-3 pt-3 pb-1" onTap={() => openGameCard(card, uid)}>
        <span class="flex items-center gap-1.5 font-semibold text-xs">
          {picture && <Picture name={picture} class="size-5.5 rounded-full" />}
          {card.localizedName}
        </span>
        <PlayerFacts card={card} most={MOST_FACTS} onWhite class="w-full grid-flow-row! grid-cols-3" />
      </TapGuard>
      <Reasons uid={uid} />
    </section>
  );
}
