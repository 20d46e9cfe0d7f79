import { useSignalEffect } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { playWallGame } from '#core/pages/home';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { CompactIconButton } from '#ui/CompactIconButton';
import { Chip } from '#ui/chips';
import { chooseItems } from '#ui/chooseItems';
import { showActionSheet, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { PullRefreshList } from '#ui/PullRefreshList';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { TapGuard } from '#ui/TapGuard';
import { games, loadGames, tagsOf } from './games';
import { recallCard } from './ownCard';
import { WantedCard } from './WantedCard';
import { createWall, type Wall } from './wall';

/** The cards of people who look for a team, game by game, with one's own on top. */
export function TeamWall({ scope, page }: Pick<PageProps, 'scope' | 'page'>) {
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
  return (
    <PullRefreshList list={wall.list} class="size-full" header={<Head wall={wall} />} empty={<EmptyStateView class="pt-16" />}>
      {(post) => <WantedCard post={post} />}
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
];

const genders: readonly (readonly [Gender, PlainMessageKey])[] = [
  [Gender.GENDER_UNDEFINED, 'order_filter_all'],
  [Gender.FEMALE, 'login_gender_girl'],
  [Gender.MALE, 'login_gender_boy'],
];

function Head({ wall }: { wall: Wall }) {
  const { game, gender, ranks, mine } = wall;
  const rankTags = tagsOf(game.value, 'rank').map(({ id, localizedName: name }) => ({ id, name }));
  const rankTitle = lookupMessage('play_wall_filter_field_rank');
  const genderName = genders.find(([one]) => one === gender.value)![1];
  async function chooseRanks() {
    const chosen = await chooseItems(rankTitle, new Map([[rankTitle, rankTags]]), ranks.value, true);
    if (chosen) wall.setRanks(chosen);
  }
  const chooseGender = () =>
    void showActionSheet(
      genders.map(([one, name]) => ({ label: lookupMessage(name), action: () => wall.setGender(one) })),
      { inRoom: true },
    );
  return (
    <div class="flex flex-col gap-3 pt-1 pb-3">
      <div class="grid grid-cols-3 gap-2.5 px-4">
        {ways.map(({ title, picture, colours, open }) => (
          <TapGuard
            key={title}
            class={`flex min-h-20 flex-col items-center justify-center gap-1 rounded-card bg-linear-to-br px-1 py-2 text-white ${colours}`}
            onTap={() => void open()}
          >
            <Picture name={picture} class="size-8" />
            <span class="line-clamp-2 text-center font-semibold text-xs">{lookupMessage(title)}</span>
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
      {mine.value ? (
        <WantedCard post={mine.value} action={<OwnCardMenu gameId={game.value} />} />
      ) : (
        <TapGuard
          class="mx-4 flex min-h-14 items-center gap-3 rounded-card border border-accent/50 border-dashed px-4 font-semibold text-sm"
          onTap={() => void openPage('editPlaymatePost', { collectionId: game.value, is_post: true })}
        >
          <Picture name="assets/play_wall/ic_add.webp" class="size-5 text-accent" />
          {lookupMessage('play_wall_not_release_hint')}
        </TapGuard>
      )}
      <div class="flex min-h-10 items-center gap-5 px-4 font-semibold text-ink-quiet text-xs">
        <Filter text={lookupMessage(gender.value ? genderName : 'tip_home_gender')} on={gender.value !== 0} onPress={chooseGender} />
        {rankTags.length > 0 && (
          <Filter
            text={`${rankTitle}${ranks.value.length ? ` · ${ranks.value.length}` : ''}`}
            on={ranks.value.length > 0}
            onPress={chooseRanks}
          />
        )}
      </div>
    </div>
  );
}

const Filter = ({ text, on, onPress }: { text: string; on: boolean; onPress: () => unknown }) => (
  <button
    type="button"
    aria-haspopup="dialog"
    class={`pressable touch-target relative flex items-center gap-1 ${on ? 'text-accent' : ''}`}
    onClick={() => void onPress()}
  >
    {text}
    <Picture name="assets/ladder_players/ic_brinzel_triangle.webp" class="size-3" />
  </button>
);

function OwnCardMenu({ gameId }: { gameId: string }) {
  async function recall() {
    const sure = await showTwoButtonDialog({ message: lookupMessage('play_wall_callback_confirm'), danger: true });
    if (sure) await recallCard(gameId).catch(showRequestError);
  }
  const open = () =>
    void showActionSheet(
      [
        { label: lookupMessage('play_wall_edit'), action: () => openPage('editPlaymatePost', { collectionId: gameId }) },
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
