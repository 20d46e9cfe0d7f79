/*
 * Draws a team as a row of faces that can be tapped, with a mark on its leader, and beneath it the
 * leader's game ID or a placeholder. It keeps no state and leaves to the caller what a tap does. A
 * team without a leader gets neither the mark nor the line beneath.
 */
import { lookupMessage } from '#l10n';
import { type TeamMember, TeamRole } from '#proto/champion/team_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';

interface TeamFacesProps {
  /**
   * Drawn in this order. For opponents only the styling reverses the row, so their leader is next
   * to the edge if they come first here.
   */
  members: readonly TeamMember[];
  /** Stands at the end, with its leader next to the edge. */
  isOpponent?: boolean;
  /**
   * What it returns is dropped, so a caller that starts something asynchronous handles its
   * failures itself.
   */
  onTap: (uid: bigint) => unknown;
}

/** A team in one row, and below it how its leader is found in the game. */
export function TeamFaces({ members, isOpponent = false, onTap }: TeamFacesProps) {
  // The mark below compares with this very object, so at most one face carries it.
  const leader = members.find(({ role }) => role === TeamRole.TEAM_ROLE_LEADER);
  const id = leader?.gameProfile?.gameId;
  return (
    <div class={`flex min-w-0 flex-1 flex-col gap-1 ${isOpponent ? 'items-end' : 'items-start'}`}>
      <div class={`scrollbar-none flex max-w-full gap-0.5 overflow-x-auto p-0.5 ${isOpponent ? 'flex-row-reverse' : ''}`}>
        {members.map((member) => (
          <button
            key={member.uid}
            type="button"
            aria-label={member.nickname}
            class="pressable touch-target relative shrink-0"
            onClick={() => void onTap(member.uid)}
          >
            <AvatarImage uid={member.uid} size={24} class="rounded-full ring-1 ring-white/5" />
            {member === leader && (
              <Picture
                name={isOpponent ? 'assets/championship/ic_16_owner_opponent.webp' : 'assets/championship/ic_16_owner.webp'}
                class="absolute -inset-e-0.5 -bottom-0.5 size-3"
              />
            )}
            {member.displayInfo?.freshmanDecoration && (
              <Picture name="assets/championship/ic_new_user_badge.webp" class="absolute -start-0.5 -top-0.5 size-3" />
            )}
          </button>
        ))}
      </div>
      {leader && (
        <span class={`max-w-full truncate rounded-sm px-1.5 py-0.5 text-2xs text-white ${id ? 'bg-[#146E82]' : 'bg-[#A85F00]'}`}>
          {id ? lookupMessage('team_game_game_id_show', { n: id }) : lookupMessage('championship_game_id_empty_placeholder')}
        </span>
      )}
    </div>
  );
}
