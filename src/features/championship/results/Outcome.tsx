/*
 * Shows a won or lost game as one coloured word. Every other result gives null, so a caller that
 * wants text there, as the list of past games does, brings its own.
 */
import { lookupMessage } from '#l10n';
import { TeamGameResult as Result } from '#proto/champion/enums_pb';

/** "Victory" or "Defeat"; nothing for a game without a winner */
export function Outcome({ result, class: className = 'text-sm' }: { result: Result; class?: string }) {
  if (result === Result.TEAM_GAME_RESULT_WIN) {
    return <b class={`font-extrabold text-gold italic ${className}`}>{lookupMessage('cross_room_pk_victory')}</b>;
  }
  if (result !== Result.TEAM_GAME_RESULT_LOSE) return null;
  return <b class={`font-extrabold text-danger italic ${className}`}>{lookupMessage('cross_room_pk_fail')}</b>;
}
