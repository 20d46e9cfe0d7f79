/*
 * Lists the companions that can be hired, under a header with ways to order, a choice of games and
 * quick filters. One companion list, created when the page opens, holds the game, the wish, the
 * filter groups and the round as signals; the chips and the filter sheet call its methods, and the
 * page draws what the signals then say. The round goes down to the coupon, the reviews, the rooms
 * and the waiting hosts, which lets them keep pace with the list. Rows carry the extra sections,
 * so these scroll with the companions.
 */
import { useComputed } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { showFilterSheet } from '#features/home/filters/FilterSheet';
import { countActive, newGroup } from '#features/home/filters/filters';
import { HOST_ORDERS } from '#features/home/match/findRoom';
import { quickMatch } from '#features/home/match/quickMatch';
import { StandbyRooms } from '#features/home/party/StandbyRooms';
import { games, loadGames } from '#features/teams';
import { lookupMessage } from '#l10n';
import { isForeground } from '#platform/foreground';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { useFetched } from '#ui/lists/useFetched';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';
import { CompanionRow } from './CompanionRow';
import { Banners, CouponChip, QuickFilters } from './CompanionsHead';
import { createCompanionList } from './companionList';
import { LatestReviews } from './LatestReviews';
import { RecommendedCompanions } from './RecommendedCompanions';

/** People first: what the service proposes, and what customers said, stand after the third. */
const NEWS_AFTER = 2;

/** Who can be hired for a game, for the whole app or one game of it. */
export default function CompanionsPage({ parameters = {}, page }: Partial<PageProps<'ladderPlayersV2'>>) {
  // The parameters are read only when the page is created; with a new list at each render, the
  // chosen game and filters would be lost. Only a leading accompany_ is cut off the tab, so
  // accompany_chat selects chat, and a tab without it is taken as it stands.
  const companions = useMemo(
    () => createCompanionList(parameters.tabId?.replace(/^accompany_/, '') ?? '', parameters.secondaryTabId ?? ''),
    [],
  );
  // These are the signals themselves and not their values, so handlers can peek at the latest
  // state while the markup subscribes through value.
  const { list, game, wish, groups, round } = companions;
  // The page may be rendered without a page object. The comparison with false counts that as being
  // on top, so only the app going to the background then hides it.
  const isShown = isForeground.value && page?.isOnTop.value !== false;
  // Runs when the page first shows and again each time it returns, be it from another page or from
  // the background.
  useEffect(() => {
    if (isShown) companions.comeBack();
  }, [isShown]);
  // Games and filters load once and independently of each other; neither waits for the other.
  useEffect(() => {
    void loadGames();
    void companions.loadFilters();
  }, []);
  // Computed from the games, so the row grows when they arrive, and the fixed choices around them
  // are there from the start. The ids are what chooseGame receives and what the selected chip is
  // compared with, and they serve as keys, so they must differ from one another.
  const choices = useComputed(() => [
    { id: '', localizedName: lookupMessage('order_filter_all') },
    { id: 'room_games', localizedName: lookupMessage('playmate_room_games') },
    ...games.value,
    { id: 'chat', localizedName: lookupMessage('home_curhat_enter_title') },
    { id: 'lover', localizedName: lookupMessage('home_pacar_sewaan_enter_title') },
  ]);

  // The sheet starts from the groups as they are when it opens. If it resolves to nothing, the
  // present choice stays.
  async function openFilters() {
    const next = await showFilterSheet(groups.peek());
    if (next) companions.choose(next);
  }

  // An empty list has two faces: with filters active it offers a button that starts each group
  // afresh, and without them there is nothing to reset, so only the text appears. The chip for the
  // wish has wording of its own for one that begins with price and a common one for the rest;
  // pressing it forgets the wish.
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar
        title={lookupMessage('ladder_player_list_page_title')}
        actions={
          <CompactIconButton
            label={lookupMessage('ladder_player_orders_records')}
            class="size-10"
            onPress={() => void openPage('orderList', { type: 'order' })}
          >
            <Picture name="assets/ladder_players/ic_sk_list_order.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        toTop={companions.toTop.value}
        header={
          <>
            <div class="grid grid-cols-2 gap-2.5 px-4 py-2">
              <Way
                title={lookupMessage('ladder_quick_order_button')}
                picture="assets/ladder_players/way_quick.webp"
                onTap={() => openPage('flashOrderMatch')}
              />
              <Way
                title={lookupMessage('playmate_center_order_take')}
                picture="assets/ladder_players/way_take.webp"
                onTap={() => openPage('ladderPlayers/quickOrderList')}
              />
              <Way
                title={lookupMessage('home_paid_voice_call_entrance_title')}
                picture="assets/ladder_players/way_call.webp"
                onTap={() => openPage('paidVoiceCallUserList')}
              />
              <HostOrders round={round.value} />
            </div>
            <div class="scrollbar-none fading-end flex gap-2 overflow-x-auto px-4 py-2">
              {wish.value && (
                <Chip selected look="accent" onPress={companions.forgetWish}>
                  {lookupMessage(wish.value.startsWith('price') ? 'home_diskon_enter_title' : 'home_pro_gamer_enter_title')} ✕
                </Chip>
              )}
              {choices.value.map(({ id, localizedName }) => (
                <Chip key={id} selected={game.value === id} onPress={() => companions.chooseGame(id)}>
                  {localizedName}
                </Chip>
              ))}
            </div>
            <QuickFilters groups={groups.value} onChange={companions.choose} onOpenAll={openFilters}>
              <CouponChip round={round.value} />
            </QuickFilters>
          </>
        }
        empty={
          countActive(groups.value) ? (
            <EmptyStateView
              picture="assets/default/empty_orders.webp"
              text={lookupMessage('home_select_person_empty')}
              action={lookupMessage('in_room_gamers_filter_reset')}
              onAction={() => companions.choose(groups.peek().map(({ filter }) => newGroup(filter)))}
            />
          ) : (
            <EmptyStateView picture="assets/default/empty_orders.webp" text={lookupMessage('home_select_person_empty')} />
          )
        }
      >
        {(companion, place) => {
          // Places count from 0, so the banners and reviews after place 2 follow the third
          // companion. A list of two has no such row and shows neither. Where several sections
          // fall on the same row, the news comes first, then the rooms, then the recommended
          // companions.
          const group = companions.groupAfter(place);
          return (
            <>
              <CompanionRow companion={companion} />
              {place === NEWS_AFTER && (
                <>
                  <Banners />
                  <LatestReviews round={round.value} />
                </>
              )}
              {companions.hasRoomsAfter(place) && <StandbyRooms round={round.value} />}
              {group && <RecommendedCompanions group={group} />}
            </>
          );
        }}
      </PullRefreshList>
    </div>
  );
}

/** Leads to a room in which companions wait. */
function HostOrders({ round }: { round: number }) {
  // Keyed by the round, so the number is asked for again when the round changes. The request is
  // silent, since the way into a room works without the number.
  const answer = useFetched(
    () =>
      unaryCall(
        TopicChannel.method.getAccompanyCountByScene,
        { displayScenes: DisplayScenes.APP_HOME_ACCOMPANY_COUNTER },
        { silent: true },
      ),
    [round],
  );
  // Until there is an answer only the number is missing; the tap works regardless. The dot and the
  // figure are announced as one image with a full sentence, because a bare number would tell a
  // screen reader's user little.
  return (
    <Way
      title={lookupMessage('ladder_host_order')}
      picture="assets/ladder_players/way_host.webp"
      onTap={() => quickMatch({ tabId: HOST_ORDERS }, 'at once')}
    >
      {answer && (
        <span
          role="img"
          aria-label={lookupMessage('ladder_host_order_subtitle', { n: answer.accompanyCount })}
          class="flex items-center gap-1 text-ink-quiet text-xs"
        >
          <span class="size-2 rounded-full bg-accent" />
          {answer.accompanyCount}
        </span>
      )}
    </Way>
  );
}

interface WayProps {
  title: string;
  picture: PictureName;
  onTap: () => unknown;
  /** Stands at its end */
  children?: ComponentChildren;
}

/**
 * Handlers may return a promise, as openPage does in some of the uses above; void drops it, so
 * TapGuard gets nothing back.
 */
const Way = ({ title, picture, onTap, children }: WayProps) => (
  <TapGuard class="flex min-h-14 items-center gap-2 rounded-card bg-fill px-3 py-1 text-start" onTap={() => void onTap()}>
    <Picture name={picture} class="size-9 shrink-0" />
    <span class="line-clamp-2 min-w-0 flex-1 font-semibold text-sm leading-tight">{title}</span>
    {children}
  </TapGuard>
);
