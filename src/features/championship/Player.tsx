import { lookupMessage } from '#l10n';
import { type TeamMember, TeamRole } from '#proto/champion/team_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';

interface Props {
  player: TeamMember;
  isOpponent?: boolean;
  onOpen?: () => void;
  /** The leader may put them out. */
  onRemove?: () => void;
}

/** Somebody in a team. The leader wears a crown. */
export const Player = ({ player: { uid, nickname, role }, isOpponent, onOpen, onRemove }: Props) => (
  <li class="relative flex w-12 flex-col items-center gap-1 text-2xs">
    <button type="button" aria-label={nickname} disabled={!onOpen} class="pressable relative disabled:opacity-100" onClick={onOpen}>
      <AvatarImage uid={uid} size={44} />
      {role === TeamRole.TEAM_ROLE_LEADER && (
        <Picture
          name={isOpponent ? 'assets/championship/ic_16_owner_opponent.webp' : 'assets/championship/ic_16_owner.webp'}
          class="absolute inset-e-0 bottom-0 size-4"
        />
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
  </li>
);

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
