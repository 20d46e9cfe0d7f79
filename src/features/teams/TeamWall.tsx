import { useSignalEffect } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { discoverSubTab, playWallGame } from '#core/pages/home';
import { myProfile } from '#features/account';
import { GameRoomCard } from '#features/home/rooms/GameRoomCard';
import { idOf } from '#features/home/rooms/roomFacts';
import { teamRooms } from '#features/home/rooms/teamRooms';
import { editCardOf } from '#features/profile/gameCards/editGameCard';
import { recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified } from '#features/profile/gameCards/tiles';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { WantedPost } from '#proto/friendship/wanted_posts_pb';
import { QuickMatchV2ReqMatchType } from '#proto/topic_channel/quick_match_pb';
import { Animation } from '#ui/animation/Animation';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { useFetched } from '#ui/lists/useFetched';
import { showActionSheet, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';
import { VisibilityWatch } from '#ui/tell/VisibilityWatch';
import { games, loadGames } from './games';
import { chosenTags } from './greeting';
import { OwnCardHint, UploadProgress } from './OwnCardHint';
import { ownCardOf, recallCard, renewCard } from './ownCard';
import { noteSeen } from './seenCards';
import { WallFilters } from './WallFilters';
import { WantedCard } from './WantedCard';
import { createWall, FIRST_GAME, type Wall } from './wall';
import { proposeToBeFound } from './wallPrompts';

const ROOMS_AFTER = 2;
const PROMPT_AFTER = 5;
/** Whoever has seen so much of a card has seen it. */
const MOSTLY = 0.75;

/** The cards of people who look for a team, game by game, with one's own on top. */
export function TeamWall({ scope, page, toTop = 0 }: Pick<PageProps, 'scope' | 'page'> & { toTop?: number | undefined }) {
  const wall = useMemo(() => createWall(scope), []);
  useEffect(() => void loadGames(), []);
  // Links name a game, or "other" for those that have no place of their own.
  useSignalEffect(() => {
    const known = ['mobile_legends', 'stumble_guys', 'free_fire'];
    const wanted = playWallGame.value;
    const game = wanted === 'other' ? games.value.find(({ id }) => !known.includes(id))?.id : wanted;
    if (game) wall.setGame(game);
  });
  useSignalEffect(() => {
    if (page.isOnTop.value) wall.refreshIfOld();
  });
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
      header={<Head wall={wall} />}
      pinned={<WallFilters wall={wall} />}
      empty={<EmptyStateView picture="assets/default/empty_orders.webp" text={lookupMessage('home_select_person_empty')} class="pt-16" />}
    >
      {(post, index) => (
        <>
          <VisibilityWatch over={MOSTLY} onChange={(visible) => visible && noteSeen(post)}>
            <WantedCard post={post} />
          </VisibilityWatch>
          {index === ROOMS_AFTER && <LiveRooms gameId={post.collectionId} />}
          {index === PROMPT_AFTER && post.collectionId === FIRST_GAME && <OwnGamePrompt />}
        </>
      )}
    </PullRefreshList>
  );
}

const ways: readonly { title: PlainMessageKey; picture: PictureName; colours: string; open: () => unknown }[] = [
  {
    title: 'teammate_matching_page_title',
    picture: 'assets/teammate/im_hi.webp',
    colours: 'from-link to-accent',
    open: () => openPage('home/teammateV2'),
  },
  {
    title: 'ladder_player_list_page_title',
    picture: 'assets/my/pro_user_img_gamer.webp',
    colours: 'from-violet to-pink',
    open: () => openPage('ladderPlayers'),
  },
  {
    title: 'championship_entrance_v2_title',
    picture: 'assets/championship/img_trophy.webp',
    colours: 'from-gold to-danger',
    open: () => openPage('championship'),
  },
  {
    title: 'message_my_group_button',
    picture: 'assets/home/img_home_chat_entrance.webp',
    colours: 'from-deep to-link',
    open: () => openPage('contacts', { tabIndex: 1 }),
  },
];

function Head({ wall }: { wall: Wall }) {
  const { game, mine, others } = wall;
  return (
    <div class="relative flex flex-col gap-3 pt-1 pb-1">
      <PassingLight wall={wall} />
      <div class="grid grid-cols-[repeat(auto-fit,minmax(max(8.5rem,40%),1fr))] gap-2.5 px-4">
        {ways.map(({ title, picture, colours, open }) => (
          <TapGuard
            key={title}
            class={`flex min-h-14 items-center gap-1.5 rounded-card bg-linear-to-br px-2.5 py-2 text-white rtl:bg-linear-to-bl ${colours}`}
            onTap={() => void open()}
          >
            <Picture name={picture} class="size-8 shrink-0" />
            <span class="line-clamp-2 min-w-0 break-words font-semibold text-xs">{lookupMessage(title)}</span>
          </TapGuard>
        ))}
      </div>
      <div class="scrollbar-none flex gap-2 overflow-x-auto px-4">
        {games.value.map(({ id, localizedName }) => (
          <Chip key={id} look="accent" selected={game.value === id} onPress={() => wall.setGame(id)}>
            {localizedName}
          </Chip>
        ))}
      </div>
      <RoomsOfGame gameId={game.value} />
      {!mine.value && <OwnCardHint gameId={game.value} />}
      <OwnCards cards={[mine.value ?? [], others.value].flat()} />
    </div>
  );
}

/** Passes once over the top of a wall that has been read anew. */
const PassingLight = ({ wall: { isFresh } }: { wall: Wall }) =>
  isFresh.value ? (
    <span class="pointer-events-none absolute inset-x-0 top-0 z-1 h-22 overflow-hidden opacity-60">
      <Animation
        name="assets/lottie/team_wall/refresh_big/data.json"
        loop={false}
        fit="cover"
        class="size-full"
        onComplete={() => {
          isFresh.value = false;
        }}
      />
    </span>
  ) : null;

const DAY_S = 86_400;
/** From then on a card looks forgotten. */
const OLD_AFTER_DAYS = 3;

/** A card whose game card is gone would say nothing of how they play: that comes first then. */
const renew = (card: WantedPost) =>
  myProfile.peek()?.gameTags.some(({ id }) => id === card.collectionId) ? renewCard(card) : editCardOf(card.collectionId);

/** The person's own cards, the one for the chosen game first. */
function OwnCards({ cards }: { cards: readonly WantedPost[] }) {
  return (
    <div class="scrollbar-none -mb-3 flex snap-x scroll-px-4 items-start gap-3 overflow-x-auto px-4 empty:hidden">
      {cards.map((card) => (
        <WantedCard
          key={String(card.postId)}
          post={card}
          class={`shrink-0 snap-start ${cards.length > 1 ? 'w-80 max-w-[88%]' : 'w-full'}`}
          action={
            <>
              {Date.now() / 1000 - Number(card.updateAt) > OLD_AFTER_DAYS * DAY_S && (
                <CapsuleButton size="small" class="shrink-0" onPress={() => renew(card)}>
                  {lookupMessage('play_wall_release_page_repost')}
                </CapsuleButton>
              )}
              <OwnCardMenu gameId={card.collectionId} />
            </>
          }
        />
      ))}
    </div>
  );
}

/** Straight into a room for the game. The first game has a page of rooms of its own. */
function RoomsOfGame({ gameId }: { gameId: string }) {
  const game = games.value.find(({ id }) => id === gameId);
  if (!game?.tabId || gameId === FIRST_GAME) return null;
  // Home may not have been there yet to hear of it.
  const match = async () =>
    (await import('#features/home/match/quickMatch')).quickMatch({ type: QuickMatchV2ReqMatchType.CHANNEL_MATCH, tabId: game.tabId });
  return (
    <TapGuard
      class="mx-4 flex min-h-14 items-center gap-3 rounded-card bg-linear-to-r from-accent to-link px-4 font-bold text-white rtl:bg-linear-to-l"
      onTap={match}
    >
      <Picture name="assets/home/ic_match_quickmatch.webp" class="size-6 shrink-0" />
      <span class="min-w-0 flex-1 truncate text-start">
        {lookupMessage('home_fast_match')} · <bdi>{game.localizedName}</bdi>
      </span>
      <Picture name="assets/home/ic_arrow_right_small.webp" class="size-5 shrink-0" />
    </TapGuard>
  );
}

const MOST_ROOMS = 5;

/** Among those who look for a team, the rooms where one plays already */
function LiveRooms({ gameId }: { gameId: string }) {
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

function OwnCardMenu({ gameId }: { gameId: string }) {
  const { progress } = ownCardOf(gameId);
  if (progress.value !== undefined) return <UploadProgress part={progress.value} />;
  async function recall() {
    const sure = await showTwoButtonDialog({ message: lookupMessage('play_wall_callback_confirm'), danger: true });
    if (sure) await recallCard(gameId).catch(showRequestError);
  }
  const open = () =>
    void showActionSheet(
      [
        { label: lookupMessage('my_edit'), action: () => openPage('editPlaymatePost', { collectionId: gameId }) },
        { label: lookupMessage('play_wall_callback'), action: recall, danger: true },
      ],
      { inRoom: true },
    );
  return (
    <CompactIconButton label={lookupMessage('more')} class="size-10" onPress={open}>
      <Picture name="assets/ugc/ico_nav_dynamic_more.webp" class="size-6" />
    </CompactIconButton>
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
  const own = myProfile.value?.gameTags.find(({ id }) => id === FIRST_GAME);
  if (chosenTags(own, 'rank').length) return isIdentified(recordOfCard(own)) ? null : <StrengthCard />;
  return (
    <section class="mx-4 mb-3 flex items-center gap-3 rounded-card bg-linear-to-r from-link to-violet p-4 rtl:bg-linear-to-l">
      <Picture name="assets/tag/mobile_legends.webp" class="size-10 shrink-0" />
      <p class="min-w-0 flex-1 font-semibold text-sm">{lookupMessage('playmate_want_more_people_to_find_you')}</p>
      <CapsuleButton size="small" class="shrink-0" onPress={() => editCardOf(FIRST_GAME)}>
        {lookupMessage('playmate_perfect_information')}
      </CapsuleButton>
    </section>
  );
}
