/*
 * Shows a row of games, each of which leads to a link or to the person's own room. Two requests
 * fill it independently: one brings the games, the other the names of the kinds of room, and they
 * are joined by tab id while drawing. Either may come first or fail, so a game has to be usable
 * without its name. `MiniBanners` closes the row and appears only together with games.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { pushRouteLink } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { GameCommonApi } from '#proto/kesto/game/game_common_pb';
import type { HomeGameItem } from '#proto/kesto/game/game_platform_pb';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { Animation } from '#ui/animation/Animation';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { TapGuard } from '#ui/press/TapGuard';
import { openOwnRoom } from '../create/ownRoom';
import { showLastVisitFirst } from '../lastVisit';
import { MiniBanners } from './MiniBanners';

/**
 * Sent along both ways into a room, by link and by opening one's own, so the two must keep using
 * the same number.
 */
const SOURCE = 81;

function open({ jumpUrl, createRoomTabId: tabId }: HomeGameItem) {
  if (jumpUrl) return pushRouteLink(jumpUrl.startsWith('ombrel://channel_live') ? `${jumpUrl}&channel_source=${SOURCE}` : jumpUrl);
  // A game with neither link nor tab id does nothing when tapped.
  return tabId ? openOwnRoom({ tabId: Number(tabId) }, SOURCE) : undefined;
}

/** Games to open a room with. */
export function GameEntrances() {
  const games = useSignal<readonly HomeGameItem[]>([]);
  const names = useSignal<ReadonlyMap<number, string>>(new Map());
  // Asked once per mount. The component takes no `round`, so a refresh of home doesn't ask again
  // while it stands.
  useEffect(() => {
    const ask = () => unaryCall(GameCommonApi.method.getRoomGameBanner, {}, { silent: true });
    showLastVisitFirst('game_entrances', GameCommonApi.method.getRoomGameBanner.output, ask, (answer) => {
      games.value = answer.games;
    }).catch(() => {}); // what the last visit saw stays
    const { listTabByScenes } = TopicChannel.method;
    const askNames = () => unaryCall(listTabByScenes, { displayScenes: DisplayScenes.APP_HOME_QUICK_MATCH }, { silent: true });
    showLastVisitFirst('game_names', listTabByScenes.output, askNames, ({ tabList }) => {
      // Replaces the whole map, so the handler can run more than once without leaving old names
      // behind.
      names.value = new Map(tabList.map(({ tabId, tabName }) => [tabId, tabName]));
    }).catch(() => {});
  }, []);
  if (!games.value.length) return null;
  return (
    <div class="scrollbar-none flex gap-2 overflow-x-auto px-4 pt-1 pb-3">
      {games.value.map((game, index) => {
        // The map has numbers as keys, hence the conversion. Without a name the caption is left
        // out, and the label falls back to the general title with a position, such as 3 for index
        // 2.
        const name = names.value.get(Number(game.createRoomTabId));
        return (
          <TapGuard
            key={index}
            label={name ?? `${lookupMessage('room_page_tab_title_game')} ${index + 1}`}
            class="relative block size-20.5 shrink-0 overflow-hidden rounded-card-small"
            onTap={() => open(game)}
          >
            <NetworkImageView address={game.staticImageUrl} class="size-full bg-white/10" />
            {game.animationUrl && <Animation address={game.animationUrl} fit="cover" class="absolute inset-0 size-full" />}
            {name && (
              <span class="absolute inset-x-0 bottom-0 bg-linear-to-t from-black/60 to-transparent px-1 pt-3 pb-1 text-center font-semibold text-2xs text-white leading-tight">
                <span class="line-clamp-2">{name}</span>
              </span>
            )}
          </TapGuard>
        );
      })}
      <MiniBanners />
    </div>
  );
}
