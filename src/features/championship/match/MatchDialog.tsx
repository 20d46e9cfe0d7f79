import { lookupMessage } from '#l10n';
import type { TeamInfo } from '#proto/champion/team_pb';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Player } from '../Player';

/** Shows both teams when they have found each other, and what to do now. */
export const showMatch = (own: TeamInfo, enemy: TeamInfo, mode: string): Promise<void> =>
  showAppDialog(
    (dialog) => (
      <div class="in-room flex w-90 max-w-[calc(100cqw-32px)] animate-pop-in flex-col items-center gap-5 rounded-sheet bg-night p-6 text-center text-white">
        <h2 class="font-extrabold text-lg italic">{lookupMessage('championship_match_success_dialog_match_success')}</h2>
        {[own, enemy].map((team) => (
          <>
            {team === enemy && <Picture name="assets/championship/img_vs.webp" class="size-10" />}
            <ul key={team.id} class="flex justify-center gap-1.5">
              {team.member.map((player) => (
                <Player key={player.uid} player={player} isOpponent={team === enemy} />
              ))}
            </ul>
          </>
        ))}
        <p class="whitespace-pre-line text-[#94FFFF] text-xs">
          <b class="block font-semibold">{lookupMessage('championship_match_success_dialog_sub_title')}</b>
          {lookupMessage('championship_match_success_dialog_sub_content', { mode })}
        </p>
        <CapsuleButton size="medium" onPress={() => dialog.close()}>
          {lookupMessage('championship_match_success_dialog_submit')}
        </CapsuleButton>
      </div>
    ),
    { name: 'championship_match_success', label: lookupMessage('championship_match_success_dialog_match_success') },
  );
