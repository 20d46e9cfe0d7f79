/*
 * Draws what stands above the cards of the wall: links to other pages, the row of games, a quick
 * way into a room, and the person's own cards. Choosing a game goes to the wall, whose game signal
 * then decides which room button and which hint appear. The list of games is shared and loaded
 * elsewhere, so the parts that depend on it stay empty until it has arrived.
 */
import { openPage } from '#core/pages';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { QuickMatchV2ReqMatchType } from '#proto/topic_channel/quick_match_pb';
import { Animation } from '#ui/animation/Animation';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { Chip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';
import { games } from './games';
import { OwnCardHint } from './OwnCardHint';
import { OwnCards } from './OwnCards';
import type { Wall } from './wall';

/**
 * Titles serve as keys for the buttons, so each may appear once. The pages are opened from
 * functions, which run on a tap and not when this list is built.
 */
const ways: readonly { title: PlainMessageKey; picture: PictureName; colours: string; open: () => unknown }[] = [
  {
    title: 'teammate_matching_page_title',
    picture: 'assets/teammate/im_hi.webp',
    colours: 'bg-gradient-brand',
    open: () => openPage('home/teammateV2'),
  },
  {
    title: 'ladder_player_list_page_title',
    picture: 'assets/my/pro_user_img_gamer.webp',
    colours: 'bg-gradient-party',
    open: () => openPage('ladderPlayers'),
  },
  {
    title: 'championship_entrance_v2_title',
    picture: 'assets/championship/img_trophy.webp',
    colours: 'bg-gradient-warm',
    open: () => openPage('championship'),
  },
  {
    title: 'message_my_group_button',
    picture: 'assets/home/img_home_chat_entrance.webp',
    colours: 'bg-gradient-play',
    open: () => openPage('contacts', { tabIndex: 1 }),
  },
];

/** Ways to people beside the wall, the games to choose from, and what the person has put up themselves. */
export function WallHead({ wall }: { wall: Wall }) {
  // The card for the game comes before the others: with a card a and others [b, c] the row is [a,
  // b, c]. Without one, the empty array vanishes in flat(), leaving [b, c], and the hint appears
  // above them. The others are shown in either case.
  const { game, mine, others } = wall;
  return (
    <div class="relative flex flex-col gap-3 pt-1 pb-1">
      <PassingLight wall={wall} />
      <div class="grid grid-cols-[repeat(auto-fit,minmax(max(8.5rem,40%),1fr))] gap-2.5 px-4">
        {ways.map(({ title, picture, colours, open }) => (
          <TapGuard
            key={title}
            class={`flex min-h-14 items-center gap-1.5 rounded-card deepened px-2.5 py-2 text-white ${colours}`}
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
          // Clearing the flag takes the animation out of the tree. The next time it is set, a new
          // one mounts and plays from the start; left set, the finished animation would stay and a
          // second refresh would show nothing new.
          isFresh.value = false;
        }}
      />
    </span>
  ) : null;

/** Straight into a room for the game. The first game has a page of rooms of its own. */
function RoomsOfGame({ gameId }: { gameId: string }) {
  // A game that isn't loaded yet gives undefined and is treated like one without a tab: no button.
  // As games is a signal, the button appears when the list arrives.
  const game = games.value.find(({ id }) => id === gameId);
  if (!game?.tabId || gameId === RANKED_GAME) return null;
  // Home may not have been there yet to hear of it.
  const match = async () =>
    (await import('#features/home/match/quickMatch')).quickMatch({ type: QuickMatchV2ReqMatchType.CHANNEL_MATCH, tabId: game.tabId });
  return (
    <TapGuard class="mx-4 flex min-h-14 items-center gap-3 rounded-card bg-gradient-brand deepened px-4 font-bold text-white" onTap={match}>
      <Picture name="assets/home/ic_match_quickmatch.webp" class="size-6 shrink-0" />
      <span class="min-w-0 flex-1 truncate text-start">
        {lookupMessage('home_fast_match')} · <bdi>{game.localizedName}</bdi>
      </span>
      <Picture name="assets/home/ic_arrow_right_small.webp" class="size-5 shrink-0" />
    </TapGuard>
  );
}
