/*
 * Shows a paged wall of posts by people who look for a team, and mixes extras in among the cards
 * by their position. One wall object, made on mount, holds the list, the chosen game and a counter
 * of changes; the head, the filters and the effects here all work on that object. Effects carry
 * outside signals into it: a link picks the game, and coming back on top may refresh the list.
 * Each card reports itself as seen once enough of it is visible.
 */
import { useSignalEffect } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { discoverSubTab, playWallGame } from '#core/pages/home';
import { myProfile } from '#features/account';
import { GameRoomCard } from '#features/home/rooms/GameRoomCard';
import { idOf } from '#features/home/rooms/roomFacts';
import { teamRooms } from '#features/home/rooms/teamRooms';
import { RANKED_GAME } from '#features/people/rankedGame';
import { editCardOf } from '#features/profile/gameCards/editGameCard';
import { chosenTags, recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified } from '#features/profile/gameCards/tiles';
import { lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { useFetched } from '#ui/lists/useFetched';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { VisibilityWatch } from '#ui/tell/VisibilityWatch';
import { games, loadGames } from './games';
import { noteSeen } from './seenCards';
import { WallFilters } from './WallFilters';
import { WallHead } from './WallHead';
import { WantedCard } from './WantedCard';
import { createWall } from './wall';
import { proposeToBeFound } from './wallPrompts';

/**
 * Both positions count from zero and are compared for equality: the rooms follow the third card,
 * the prompt the sixth. A list that ends sooner shows neither.
 */
const ROOMS_AFTER = 2;
const PROMPT_AFTER = 5;
/** Whoever has seen so much of a card has seen it. */
const MOSTLY = 0.75;

/** The cards of people who look for a team, game by game, with one's own on top. */
export function TeamWall({ scope, page, toTop = 0 }: Pick<PageProps, 'scope' | 'page'> & { toTop?: number | undefined }) {
  // Made during the first render and kept, so the chosen game and filters outlast later renders. A
  // different scope passed in afterwards would not reach it.
  const wall = useMemo(() => createWall(scope), []);
  useEffect(() => void loadGames(), []);
  // Links name a game, or "other" for those that have no place of their own.
  useSignalEffect(() => {
    // For "other" the first loaded game outside these three is taken. Before the games are there
    // the search gives undefined and the wall keeps its game; since the effect has read
    // games.value, it runs again when they arrive.
    const known = [RANKED_GAME, 'stumble_guys', 'free_fire'];
    const wanted = playWallGame.value;
    const game = wanted === 'other' ? games.value.find(({ id }) => !known.includes(id))?.id : wanted;
    if (game) wall.setGame(game);
  });
  // Reading isOnTop subscribes the effect, so the age of the list is looked at on mount and
  // whenever the page comes back on top.
  useSignalEffect(() => {
    if (page.isOnTop.value) wall.refreshIfOld();
  });
  // While changes is 0 the condition stops there, and a later change runs the effect again. The
  // callback lets the prompt ask anew, after any waiting, whether the wall is still in view with
  // the same game: if someone has switched from game A to game B meanwhile, it answers false for
  // A. A prompt that fails stays silent, as nobody asked for it.
  useSignalEffect(() => {
    const game = wall.game.value;
    // At home it is one of several tabs.
    const isShown = () => page.isOnTop.value && (page.name !== 'main' || discoverSubTab.value === 'playWall');
    // Who has only come to look isn't asked for anything yet.
    if (wall.changes.value && isShown()) void proposeToBeFound(game, () => isShown() && wall.game.value === game).catch(() => {});
  });
  return (
    <PullRefreshList
      list={wall.list}
      toTop={toTop + wall.changes.value}
      class="size-full"
      header={<WallHead wall={wall} />}
      pinned={<WallFilters wall={wall} />}
      empty={<EmptyStateView picture="assets/default/empty_orders.webp" text={lookupMessage('home_select_person_empty')} class="pt-16" />}
    >
      {(post, index) => (
        <>
          <VisibilityWatch over={MOSTLY} onChange={(visible) => visible && noteSeen(post)}>
            <WantedCard post={post} />
          </VisibilityWatch>
          {index === ROOMS_AFTER && <LiveRooms gameId={post.collectionId} />}
          {index === PROMPT_AFTER && post.collectionId === RANKED_GAME && <OwnGamePrompt />}
        </>
      )}
    </PullRefreshList>
  );
}

const MOST_ROOMS = 5;

/** Among those who look for a team, the rooms where one plays already */
function LiveRooms({ gameId }: { gameId: string }) {
  // Undefined until the games are loaded. The fetch depends on tabId, so it first yields an empty
  // list without asking for rooms, then runs again once the id is known.
  const tabId = games.value.find(({ id }) => id === gameId)?.tabId;
  const rooms = useFetched(async () => (tabId ? teamRooms(tabId, MOST_ROOMS) : []), [tabId]);
  if (!rooms?.length) return null;
  return (
    <div class="scrollbar-none fading-end mb-3 flex snap-x scroll-px-4 gap-2 overflow-x-auto px-4">
      {rooms.map((room) => (
        <GameRoomCard key={String(idOf(room))} room={room} class="w-62.5 max-w-full shrink-0 snap-start" />
      ))}
    </div>
  );
}

/** Leads to proving how strong one is. */
const StrengthCard = () => (
  <button
    type="button"
    class="pressable relative mx-4 mb-3 block h-40 w-[calc(100%-32px)] overflow-hidden rounded-card text-white"
    onClick={() => void openPage('gameORCGuide', { source: 'teamwall_extend_card' })}
  >
    <Picture name="assets/my/game_orc_power_pop_power.webp" fit="cover" class="size-full" />
    <span class="absolute inset-x-0 bottom-0 bg-linear-to-b from-transparent to-black/60 px-4 pt-8 pb-3 text-start font-bold">
      {lookupMessage('game_orc_power_ugc_title')}
    </span>
  </button>
);

/** Others find more easily who has said how they play. */
function OwnGamePrompt() {
  // A card without a chosen rank leads to the editor. With a rank, what counts is whether its
  // record is identified: if not, the way to prove strength is shown, otherwise nothing.
  const own = myProfile.value?.gameTags.find(({ id }) => id === RANKED_GAME);
  if (chosenTags(own, 'rank').length) return isIdentified(recordOfCard(own)) ? null : <StrengthCard />;
  return (
    <section class="mx-4 mb-3 flex items-center gap-3 rounded-card bg-gradient-play deepened p-4">
      <Picture name="assets/tag/mobile_legends.webp" class="size-10 shrink-0" />
      <p class="min-w-0 flex-1 font-semibold text-sm">{lookupMessage('playmate_want_more_people_to_find_you')}</p>
      <CapsuleButton size="small" class="shrink-0" onPress={() => editCardOf(RANKED_GAME)}>
        {lookupMessage('playmate_perfect_information')}
      </CapsuleButton>
    </section>
  );
}
