import { computed, useSignalEffect } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { TopUpEntry } from '#features/wallet/TopUpEntry';
import { lookupMessage } from '#l10n';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { PullRefreshList } from '#ui/PullRefreshList';
import type { ShownList } from '#ui/pagedList';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { followRequests, followTabTaps } from '../requests';
import { PartyTile } from '../rooms/PartyTile';
import { WithRefreshPill } from '../rooms/RefreshPill';
import { createRefreshPill } from '../rooms/refreshPill';
import { idOf } from '../rooms/roomFacts';
import { PartyBanners } from './PartyBanners';
import { PartyHeader } from './PartyHeader';
import { createPartyLists, type PartyLists, type PartySection } from './partyLists';

/** A line of the list: two rooms side by side, or banners between them. */
type Line = { key: string; rooms: readonly TopicChannelItem[]; position: number } | { key: 'banners' | 'innerBanners' };

const sourceOf: Record<PartySection, number> = { mine: 104, popular: 80, game: 64 };

function linesOf(lists: PartyLists): Line[] {
  const section = lists.section.value;
  const rooms = lists.current.value.items.value;
  const lines: Line[] = [];
  for (let position = 0; position < rooms.length; position += 2) {
    lines.push({ key: `rooms ${position}`, rooms: rooms.slice(position, position + 2), position });
  }
  if (section === 'mine' || !lines.length) return lines;
  if (section === 'popular' && lists.innerBanners.value.length) lines.splice(2, 0, { key: 'innerBanners' });
  if (lists.banners.value.length) lines.splice(1, 0, { key: 'banners' });
  return lines;
}

/** Rooms to walk into: one's own and known ones, the popular ones, and those with a game. */
export default function PartyPage({ scope, page }: PageProps) {
  const lists = useMemo(() => createPartyLists(scope), []);
  const pill = useMemo(() => createRefreshPill(lists.refresh), []);
  const section = lists.section.value;
  const shown = useMemo(
    (): ShownList<Line> => ({
      ...lists.lists[section],
      refresh: lists.refresh,
      items: computed(() => linesOf(lists)),
      keyOf: (line: Line) => line.key,
    }),
    [section],
  );

  useMemo(() => {
    lists.start();
    followRequests(lists, pill, scope);
    followTabTaps(lists, pill, page.isOnTop, scope);
  }, []);
  useSignalEffect(() => {
    if (!page.isOnTop.value || !lists.current.value) return;
    const looking = scope.child('looking');
    lists.follow(looking);
    return looking.end;
  });
  return (
    <WithRefreshPill pill={pill}>
      <PullRefreshList
        list={shown}
        header={<PartyHeader lists={lists} scope={scope} page={page} />}
        empty={
          <>
            {section !== 'mine' && lists.banners.value.length > 0 && (
              <div class="px-4">
                <PartyBanners banners={lists.banners.value} />
              </div>
            )}
            <EmptyStateView text={lookupMessage(section === 'mine' ? 'home_recently_empty' : 'home_select_empty')} />
          </>
        }
      >
        {(line) => (
          <div class="px-4 pb-2.5">
            {'rooms' in line ? (
              <div class="grid grid-cols-2 gap-2.75">
                {line.rooms.map((room, index) => (
                  <PartyTile key={String(idOf(room))} room={room} position={line.position + index} source={sourceOf[section]} />
                ))}
              </div>
            ) : (
              <PartyBanners banners={lists[line.key].value} />
            )}
          </div>
        )}
      </PullRefreshList>
      <TopUpEntry place="party_tab" />
    </WithRefreshPill>
  );
}
