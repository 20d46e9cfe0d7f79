/*
 * Gives the wall a full screen with a top bar, and passes the tab named in the page's parameters
 * on to the shared home selection.
 */
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { selectDiscoverSubTab } from '#core/pages/home';
import { lookupMessage } from '#l10n';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { TeamWall } from './TeamWall';

/** The team wall as a page of its own. */
export default function TeamWallPage({ parameters: { tab }, scope, page }: PageProps<'teamWall'>) {
  // Runs while rendering, so the selection is made before TeamWall mounts. Later renders don't
  // repeat it.
  useMemo(() => tab && selectDiscoverSubTab('playWall', tab), []);
  return (
    <div class="in-room flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <ThemedTopBar title={lookupMessage('tab_discover_play_wall')} />
      <div class="min-h-0 flex-1">
        <TeamWall scope={scope} page={page} />
      </div>
    </div>
  );
}
