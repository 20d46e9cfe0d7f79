/*
 * Draws the people of a team and its untaken places, for one's own team, for opponents and for
 * lists of teams. Player puts the crown, the newcomer's badge and the button to remove around a
 * picture, and leaves power and rank to Strength. What a press does is left to whoever draws it,
 * except in TeamPlaces, which opens the profile.
 */
import { openPage } from '#core/pages';
import { rankOfCard } from '#features/profile/gameCards/gameCard';
import { rankIn } from '#features/profile/gameCards/ranks';
import { lookupMessage } from '#l10n';
import { type TeamInfo, type TeamMember, TeamRole } from '#proto/champion/team_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';

/**
 * Leaving out a handler is how a caller switches its button off: without onRemove there is no
 * button at all, without onOpen the picture stays but can't be pressed.
 */
interface Props {
  player: TeamMember;
  /**
   * Changes only the picture of the leader's crown.
   */
  isOpponent?: boolean;
  /**
   * A disabled picture keeps its full opacity, so it looks the same whether it can be pressed or
   * not.
   */
  onOpen?: () => void;
  /** The leader may put them out. */
  onRemove?: () => void;
}

/** Somebody in a team. The leader wears a crown. */
export const Player = ({ player: { uid, nickname, role, displayInfo }, isOpponent, onOpen, onRemove }: Props) => (
  <li class="relative flex w-12 flex-col items-center gap-1 text-2xs">
    <button type="button" aria-label={nickname} disabled={!onOpen} class="pressable relative disabled:opacity-100" onClick={onOpen}>
      <AvatarImage uid={uid} size={44} />
      {role === TeamRole.TEAM_ROLE_LEADER && (
        <Picture
          name={isOpponent ? 'assets/championship/ic_16_owner_opponent.webp' : 'assets/championship/ic_16_owner.webp'}
          class="absolute inset-e-0 bottom-0 size-4"
        />
      )}
      {displayInfo?.freshmanDecoration && (
        <Picture name="assets/championship/ic_new_user_badge.webp" class="absolute -inset-s-0.5 -top-0.5 size-4" />
      )}
    </button>
    {onRemove && (
      <button
        type="button"
        aria-label={lookupMessage('champion_kick_dialog_title', { nickname })}
        class="pressable touch-target absolute -inset-e-1 -top-1 grid size-5 place-items-center rounded-full bg-night"
        onClick={onRemove}
      >
        <Picture name="assets/championship/delete.webp" class="size-3" />
      </button>
    )}
    <bdi class="w-full truncate text-center">{nickname}</bdi>
    <Strength uid={uid} power={displayInfo?.mlbbPower} />
  </li>
);

/** How strong somebody is in the game, and the picture of their rank there, as far as they have told */
function Strength({ uid, power }: { uid: bigint; power: string | undefined }) {
  // Reading the signal here draws this again when the card arrives. Until then, or for somebody
  // without a card, it is undefined and only the power can show.
  const card = rankIn('mobile_legends', uid).value?.card;
  // Power and rank are independent, and either may be missing. With neither the outer span has no
  // children, and its empty:hidden class takes away the gap it would leave.
  const rank = card && rankOfCard(card);
  return (
    <span class="flex flex-col items-center gap-0.5 text-gold-pale tabular-nums empty:hidden">
      {power && (
        <span class="flex items-center">
          <Picture name="assets/championship/ic_power.webp" class="size-3" />
          {power}
        </span>
      )}
      {rank?.name && (
        <span role="img" aria-label={rank.name}>
          <Picture name={rank.picture} class="size-4.5" />
        </span>
      )}
    </span>
  );
}

/** A place that nobody has taken, in the team of others */
export const EmptyPlace = () => (
  <li class="flex w-12 justify-center">
    <span class="grid size-11 place-items-center rounded-full border border-white/5 bg-white/10">
      <Picture name="assets/championship/ico_championship_hero.webp" class="size-6" />
    </span>
  </li>
);

/** Who is in a team, and the places that nobody has taken */
export const TeamPlaces = ({ team: { member, capacity } }: { team: TeamInfo }) => (
  <ul class="scrollbar-none flex gap-2.5 overflow-x-auto">
    {member.map((player) => (
      <Player key={player.uid} player={player} onOpen={() => void openPage('myHome', { uid: player.uid })} />
    ))}
    {Array.from({ length: Math.max(0, capacity - member.length) }, (_, index) => (
      <EmptyPlace key={index} />
    ))}
  </ul>
);

/** "+ 5 points", for a victory together with somebody who is new */
export const NewcomerPoints = ({ points }: { points: number }) => (
  <span class="inline-flex items-center gap-0.5 rounded-full bg-[#00B873] px-1 py-0.5 font-bold text-2xs text-white italic">
    <Picture name="assets/championship/ic_new_user_plain.webp" class="size-3" />+ {points}{' '}
    {lookupMessage('championship_integral_title_points')}
  </span>
);

/**
 * The leader's counterpart to EmptyPlace, with the same size but a dashed border and a button.
 * onInvite is called without the click event, and its result is dropped, so it has to deal with
 * its own failures.
 */
export const FreePlace = ({ onInvite }: { onInvite: () => unknown }) => (
  <li class="w-12">
    <button
      type="button"
      aria-label={lookupMessage('my_champion_invite')}
      class="pressable mx-auto grid size-11 place-items-center rounded-full border border-white/30 border-dashed"
      onClick={() => void onInvite()}
    >
      <Picture name="assets/championship/ic_add.webp" class="size-4" />
    </button>
  </li>
);
