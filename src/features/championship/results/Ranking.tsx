/*
 * Shows the tournament's rankings under four tabs: all players and beginners, each for this week
 * and the last. One request brings all four lists, and the chosen tab's index then selects the
 * list, the rewards and whether points or prizes are shown. The first three players go onto a
 * podium and the rest into rows, while the person's own row is built from a separate entry of the
 * same answer. That row uses the same component as the others, so a change to it shows in both
 * places.
 */
import { timestampMs } from '@bufbuild/protobuf/wkt';
import { useState } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { myUserInfo } from '#features/account';
import { PersonName } from '#features/people/PersonName';
import { UserAvatar } from '#features/people/UserAvatar';
import { RankBadge } from '#features/profile/gameCards/RankBadge';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { ChampionService } from '#proto/champion/champion_pb';
import type { Rank, SeasonRankRewardV2, SeasonRankV3, UserSeasonRankInfo } from '#proto/champion/ranks_pb';
import { Fetched } from '#ui/lists/Fetched';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { createTabController } from '#ui/pages/tabs';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';

const HOUR_MS = 3_600_000;
/**
 * Splits the players between podium and rows. The blocks of the podium hold exactly the places 0
 * to 2, so the two have to change together.
 */
const ON_PODIUM = 3;
/**
 * The last rank that is written out as a number; anything above it reads "100+".
 */
const LISTED = 100;

/**
 * The order is a contract with Season, which uses the index to pick from its own array of four
 * lists and takes every index above 1 for a week that is over.
 */
const tabs = [
  'championship_rank_total',
  'championship_rank_beginner',
  'championship_rank_total_last_week',
  'championship_rank_beginner_last_week',
] as const;
/**
 * Titles only for the first two tabs, in the same order. Season reads them just when there is a
 * reward, which the tabs of last week never have.
 */
const rewardTitles: readonly PlainMessageKey[] = ['championship_tournament_rewards', 'championship_tournament_beginner_rewards'];

/** Who has played most in the tournament, this week and the one before. Fetched anew with each new `round`. */
export function Ranking({ round }: { round: unknown }) {
  // The round isn't sent with the request; it serves only as a key. An answer without a season
  // rank leaves the place empty.
  return (
    <Fetched fetch={() => unaryCall(ChampionService.method.getRank, {}, { silent: true })} keys={[round]} class="py-16">
      {({ seasonRank }) => seasonRank && <Season season={seasonRank} />}
    </Fetched>
  );
}

function Season({ season: { total, noob } }: { season: SeasonRankV3 }) {
  // The controller is made once, so an answer that comes later doesn't move the person to another
  // tab. It starts on the beginners only if their list says explicitly that the own rank isn't
  // hidden; a missing list or a missing flag starts on the total.
  const [controller] = useState(() => createTabController(noob?.currentSeason?.hideCurrentUserRank === false ? 1 : 0));
  // Must stay in the order of the tabs: index 0 is the total of this week, 3 the beginners of last
  // week.
  const rank = [total?.currentSeason, noob?.currentSeason, total?.prevSeason, noob?.prevSeason][controller.index.value];
  // A missing list and an empty one both end in the picture for no data.
  const players = rank?.currentSeasonRank ?? [];
  const isOver = controller.index.value > 1;
  // Two entries on purpose of the index: with 2 or 3 the lookup gives undefined, which hides the
  // rewards for last week.
  const reward = [total, noob][controller.index.value]?.currentSeasonReward;
  return (
    <div class="flex flex-col gap-3">
      <BadgeTabBar
        controller={controller}
        label={lookupMessage('championship_integral_title_rank')}
        tabs={tabs.map((text) => ({ label: lookupMessage(text) }))}
        class="-mx-4"
      />
      {reward && <SeasonRewards reward={reward} title={rewardTitles[controller.index.value]!} />}
      {players.length ? (
        <>
          {!isOver && <UntilEnd rank={rank} />}
          <Podium players={players.slice(0, ON_PODIUM)} />
          {players.length > ON_PODIUM && (
            <ol class="flex flex-col gap-2">
              <li class="flex gap-3 px-4 font-semibold text-2xs">
                <span class="min-w-7">{lookupMessage('championship_integral_title_rank')}</span>
                <span class="flex-1">{lookupMessage('championship_integral_title_name')}</span>
                {lookupMessage(isOver ? 'championship_integral_title_rewards' : 'championship_integral_title_points')}
              </li>
              {players.slice(ON_PODIUM).map((player) => (
                <li key={player.uid}>
                  <Place player={player} />
                </li>
              ))}
            </ol>
          )}
        </>
      ) : (
        <EmptyStateView picture="assets/default/empty_tournament.webp" text={lookupMessage('channel_ranking_list_no_data')} class="py-8" />
      )}
      {rank && !rank.hideCurrentUserRank && <OwnPlace rank={rank} isOver={isOver} />}
    </div>
  );
}

/** What the best of the week win */
const SeasonRewards = ({ reward, title: heading }: { reward: SeasonRankRewardV2; title: PlainMessageKey }) => (
  <section class="flex flex-col gap-1.5">
    <h3 class="font-semibold text-xs">{lookupMessage(heading)}</h3>
    <ol class="flex gap-1.5">
      {reward.seasonRankReward.map(({ title, extDescription }) => (
        <li key={title?.value} class="flex flex-1 flex-col items-center gap-1 rounded-chip bg-white/10 py-2 text-2xs">
          <span class="whitespace-nowrap">{title?.value}</span>
          <Picture name="assets/championship/ic_game_crystal.webp" class="size-5" />
          <b class="font-bold tabular-nums">{extDescription?.value}</b>
        </li>
      ))}
    </ol>
  </section>
);

/** "3 days 5 hours" until the week ends */
function UntilEnd({ rank }: { rank: Rank | undefined }) {
  // A missing end and one that has passed both count as nothing left, so the text never shows
  // negative time.
  const left = rank?.endTime ? Math.max(0, timestampMs(rank.endTime) - correctedNow()) : 0;
  // With 279,000,000 ms left this is 77 whole hours of 77.5, which the text splits into 3 days and
  // 5 hours. Minutes are dropped, so the last hour reads as 0 days and 0 hours.
  const hours = Math.floor(left / HOUR_MS);
  return (
    <p class="flex items-center gap-1 self-center rounded-full bg-white/10 px-2 py-0.5 font-semibold text-ink-quiet text-xs">
      <Picture name="assets/championship/discover_record.webp" class="size-4" />
      {lookupMessage('championship_integral_time_days_and_hours', { day: Math.floor(hours / 24), hour: hours % 24 })}
    </p>
  );
}

/**
 * The page takes the nickname under the key name. The promise is dropped, as nothing here waits
 * for the page.
 */
const openHome = ({ uid, nickname: name }: UserSeasonRankInfo) => void openPage('myHome', { uid, name });

/** The points of this week; once it is over, what they have won */
const Gain = ({
  player: { point, userSeasonRankReward },
  class: className = 'text-xs',
}: {
  player: UserSeasonRankInfo;
  /**
   * Sets the text size, and with it the size of the icon, which is measured in em.
   */
  class?: string;
}) => {
  // Only the first reward is shown. Having one switches the icon from points to crystals, and its
  // amount replaces the points even when it is 0; without a reward, the points remain.
  const [prize] = userSeasonRankReward ?? [];
  return (
    <span class={`flex shrink-0 items-center gap-1 font-semibold tabular-nums ${className}`}>
      <Picture
        name={prize ? 'assets/championship/ic_game_crystal.webp' : 'assets/championship/ic_integral_point.webp'}
        class="size-[1.3em]"
      />
      {prize?.num ?? point}
    </span>
  );
};

/** In the order in which they stand: second, first, third. The blocks lean towards the first. */
const blocks = [
  {
    place: 1,
    ornament: 'assets/championship/img_rank2.webp',
    height: 'h-20',
    ground: 'bg-[#3D434B]',
    top: 'bg-[#4A525B] [clip-path:polygon(24%_0,100%_0,100%_100%,0_100%)]',
  },
  {
    place: 0,
    ornament: 'assets/championship/img_rank1.webp',
    height: 'h-25',
    ground: 'bg-[#46463A]',
    top: 'bg-[#575743] [clip-path:polygon(22%_0,78%_0,100%_100%,0_100%)]',
  },
  {
    place: 2,
    ornament: 'assets/championship/img_rank3.webp',
    height: 'h-18',
    ground: 'bg-[#403734]',
    top: 'bg-[#514440] [clip-path:polygon(0_0,76%_0,100%_100%,0_100%)]',
  },
] as const;

/**
 * Expects the players in order of rank, as each block picks its player by position and not by the
 * rank index. The cells align at the bottom, so the different heights of the blocks make the
 * steps.
 */
const Podium = ({ players }: { players: readonly UserSeasonRankInfo[] }) => (
  <ol class="grid grid-cols-3 items-end overflow-hidden rounded-b-card pt-8">
    {blocks.map(({ place, ornament, height, ground, top }) => {
      // Undefined with fewer than three players. The block then still stands, with a question mark
      // in place of the picture and no name.
      const player = players[place];
      // Place 0 is the first, so only the winner gets the larger picture.
      const size = place ? 56 : 64;
      return (
        <li key={place} class="flex min-w-0 flex-col items-center">
          <span class="relative z-1 -mb-3">
            {player ? (
              <TapGuard label={player.nickname} onTap={() => openHome(player)}>
                <AvatarImage uid={player.uid} size={size} class="rounded-full" />
              </TapGuard>
            ) : (
              <Picture name="assets/championship/ic_question_circle.webp" style={{ width: size, height: size }} />
            )}
            <Picture name={ornament} class="pointer-events-none absolute start-[-15%] bottom-[-13%] h-auto w-[130%] max-w-none" />
          </span>
          <span class={`h-4 w-full rtl:-scale-x-100 ${top}`} />
          <span class={`flex w-full flex-col items-center gap-0.5 px-1 pt-2 text-xs ${height} ${ground}`}>
            {player && (
              <>
                <bdi class="max-w-full truncate font-semibold">{player.nickname}</bdi>
                <RankBadge gameId="mobile_legends" uid={player.uid} />
                <Gain player={player} class="text-2xs" />
              </>
            )}
          </span>
        </li>
      );
    })}
  </ol>
);

interface PlaceProps {
  player: UserSeasonRankInfo;
  /**
   * Gives the row its own background; it changes nothing about what the row contains.
   */
  isOwn?: boolean;
  /** Has won nothing in a week that is over. */
  isWithoutPrize?: boolean;
}

/**
 * One row, for the list as well as for the person's own place. The rank is a bigint, which may be
 * compared with a number but has to be converted before || can turn 0 into a dash: 100n reads
 * "100", 101n reads "100+" and 0n reads "–".
 */
const Place = ({ player, isOwn, isWithoutPrize }: PlaceProps) => (
  <TapGuard
    class={`flex w-full items-center gap-3 rounded-card px-4 py-3 ${isOwn ? 'bg-[#0F223E]' : 'bg-white/5'}`}
    onTap={() => openHome(player)}
  >
    <span class="w-7 shrink-0 text-center font-semibold text-xs tabular-nums">
      {player.rankIndex > LISTED ? `${LISTED}+` : Number(player.rankIndex) || '–'}
    </span>
    <UserAvatar uid={player.uid} size={36} />
    <span class="flex min-w-0 flex-1 flex-col gap-0.5">
      <span class="truncate font-semibold text-sm">
        <PersonName uid={player.uid} name={player.nickname} onDark />
      </span>
      <RankBadge gameId="mobile_legends" uid={player.uid} />
    </span>
    {isWithoutPrize ? (
      <span class="font-semibold text-2xs text-white/50">{lookupMessage('championship_my_integral_not_on_list')}</span>
    ) : (
      <Gain player={player} />
    )}
  </TapGuard>
);

/** Stays in sight, also for who hasn't played yet. */
function OwnPlace({ rank: { currentUserRank }, isOver }: { rank: Rank; isOver: boolean }) {
  const nickname = myUserInfo.value?.nickname ?? '';
  // Who has no entry in the ranking gets one with rank 0 and no points, which Place shows as a
  // dash and 0. The cast hides that the other fields of the message are missing, so whatever reads
  // this object must cope with that, as the optional access to the rewards does here and in Gain.
  const own = currentUserRank ?? ({ uid: currentUserId.value, nickname, rankIndex: 0n, point: 0 } as UserSeasonRankInfo);
  // The hint about not being on the list needs both a week that is over and no reward; during the
  // week the points are shown, even if they are 0. The strip behind the row covers the list that
  // scrolls beneath it.
  return (
    <div class="sticky bottom-2 isolate z-2 before:absolute before:inset-x-0 before:top-1/2 before:-bottom-2 before:-z-1 before:bg-night">
      <Place player={own} isOwn isWithoutPrize={isOver && !own.userSeasonRankReward?.length} />
    </div>
  );
}
