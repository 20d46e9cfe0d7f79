/*
 * Picks one button for the leader from the first entry of the game's `actions` and connects it to
 * the championship, a page or the list of games.
 */
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { Championship } from '../championship';
import type { OwnGame } from '../ownGame';
import { ReadyButton } from './ReadyButton';

/** The one thing that the leader can do now */
export function LeaderButton({ game, championship, showGames }: { game: OwnGame; championship: Championship; showGames: () => unknown }) {
  const { invite, automatch, ready } = championship;
  const button = (text: string, onPress: () => unknown) => (
    <CapsuleButton size="medium" class="flex-1 px-3! text-sm!" onPress={onPress}>
      {text}
    </CapsuleButton>
  );
  // Order decides: with `['ready', 'invite']` just the ready button appears. An empty or missing
  // list, or an action without a case here, shows nothing.
  switch (game.actions?.[0]) {
    case 'invite':
      return button(lookupMessage('championship_im_invite_button'), invite);
    case 'automatch':
      return button(lookupMessage('championship_auto_team_match_dialog_positive_button'), automatch);
    // Needs its own component because it also depends on the time in `game.opens`.
    case 'ready':
      return <ReadyButton opensAt={game.opens} onReady={ready} />;
    case 'report':
      return button(lookupMessage('championship_channel_submit'), () => void openPage('competition/submitResult'));
    case 'next':
      return button(lookupMessage('championship_channel_register'), showGames);
    case 'again':
      return button(lookupMessage('championship_channel_re_register'), showGames);
    default:
      return null;
  }
}
