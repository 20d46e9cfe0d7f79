/*
 * Offers games in a grid and invites the peer to the one that is tapped. The games are fetched
 * when the panel is shown, and a successful invitation is noted under the peer's session id. The
 * line above the grid reads its countdown by that same id, so both have to derive it from the same
 * peer.
 */
import { unaryCall } from '#core/rpc';
import { invitedUntil, noteInvited } from '#features/games/invitations/invited';
import { inviteToGame } from '#features/games/invitations/inviteToGame';
import { lookupMessage } from '#l10n';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import { TabSetType } from '#proto/topic_channel/tabs_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { Fetched } from '#ui/lists/Fetched';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { TapGuard } from '#ui/press/TapGuard';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { type ChatPeer, sessionIdOf } from '../store/session';

/** Small games come first: they need nothing but the app. */
async function fetchGames(): Promise<readonly TabInfo[]> {
  const { tabSetList } = await unaryCall(
    TopicChannel.method.listTab,
    { displayScenes: DisplayScenes.APP_IM_QUICK_MATCH },
    { silent: true },
  );
  // Gathers the games of all sets of one type, in the order in which the sets arrive. Sets of any
  // other type add nothing.
  const gamesOf = (type: TabSetType) => tabSetList.flatMap(({ tabSetType, tabList }) => (tabSetType === type ? tabList : []));
  return [...gamesOf(TabSetType.TabSetType_MINI_GAME), ...gamesOf(TabSetType.TabSetType_TEAM_GAME)];
}

/** The games to which one can call the other side. */
export default function GamesPanel({ peer, onDone }: { peer: ChatPeer; onDone: () => void }) {
  async function invite(game: TabInfo) {
    // A falsy answer means no invitation went out, so nothing is noted and the panel stays open
    // for another choice.
    if (!(await inviteToGame(peer, game))) return;
    // Noted before onDone, which hands control back to the panel's owner, so the invitation is on
    // record by then.
    noteInvited(sessionIdOf(peer));
    onDone();
  }
  return (
    <Fetched fetch={fetchGames} class="h-45 overflow-y-auto">
      {(games) => (
        <div class="grid h-45 grid-cols-4 content-start gap-y-2 overflow-y-auto overscroll-contain px-2 py-3">
          <Invited peer={peer} />
          {games.map((game) => (
            <TapGuard key={game.tabId} class="flex flex-col items-center gap-0.5" onTap={() => invite(game)}>
              <span class="grid size-18 place-items-center rounded-card bg-fill">
                <NetworkImageView address={game.gameIconUri} class="size-12" />
              </span>
              <span class="line-clamp-2 max-w-full px-1 text-center font-semibold text-2xs">{game.tabName}</span>
            </TapGuard>
          ))}
        </div>
      )}
    </Fetched>
  );
}

/** They have an invitation already, and for how long it would be the same one. */
function Invited({ peer }: { peer: ChatPeer }) {
  // Looked up per session, so an invitation to someone else doesn't show here.
  const seconds = useSecondsLeft(invitedUntil(sessionIdOf(peer)));
  // Covers both no invitation and one whose time has run down to 0. The line then takes up no row
  // in the grid.
  if (!seconds) return null;
  return <p class="col-span-4 px-2 text-center text-ink-quiet text-xs">{lookupMessage('chat_game_invited_for', { seconds })}</p>;
}
