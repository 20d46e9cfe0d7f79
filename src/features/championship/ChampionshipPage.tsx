/*
 * Shows the season with its modes, games, ranking and the person's own team, all drawn from the
 * signals of one championship object. Loading fills the schedule, and the chosen tab, a mode's id
 * or RANKING, decides what stands below the tabs. On opening, the steps run strictly in turn:
 * load, choose the tab, check the clock, welcome a newcomer, answer an invitation, then celebrate
 * a result or tell other news. Later links and pushed results go through the same functions. Each
 * game row opens its teams or signs up through the championship object.
 */
import { timestampMs } from '@bufbuild/protobuf/wkt';
import { useSignal } from '@preact/signals';
import { useEffect, useMemo, useRef } from 'preact/hooks';
import { subscribeEvent } from '#core/events';
import { logWarn } from '#core/log';
import { openPage, type PageProps } from '#core/pages';
import { championshipAsked } from '#core/pages/home';
import { subscribePush } from '#core/push';
import { askForHelp } from '#features/profile/help/customerService';
import { balances, refreshCoinsQuietly } from '#features/wallet/balances';
import { openWallet } from '#features/wallet/openWallet';
import { openWebPage } from '#features/web';
import { lookupMessage } from '#l10n';
import { type ChampionPushMessage, ChampionPushMessageSchema } from '#proto/champion/pushes_pb';
import type { GetScheduleV3Resp, SeasonTextDesc } from '#proto/champion/seasons_pb';
import { GameBookStatus, type GameInfo } from '#proto/champion/team_pb';
import { PullRefresh } from '#ui/lists/PullRefresh';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { leaveInPeaceWhile, showActionSheet, showLocalizedToast } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip } from '#ui/press/chips';
import { type Championship, createChampionship } from './championship';
import { GameTime } from './GameTime';
import { showGuide } from './guide';
import { readInvitation } from './joining/invitation';
import { EntryFee } from './joining/signUp';
import { WithoutTeam } from './joining/WithoutTeam';
import { ModeRewards } from './ModeRewards';
import { OwnTeam } from './OwnTeam';
import { showNotices } from './results/oneTimeNotices';
import { Ranking } from './results/Ranking';
import { greetVictory } from './results/VictoryDialog';
import { welcomeNewcomer } from './welcomeNewcomer';

/** Stands among the modes, whose numbers begin with 1. */
const RANKING = -1n;
/**
 * The largest difference from the server's clock, either way, that passes without a hint. Exactly
 * 6000 ms still passes, 6001 does not.
 */
const MOST_WRONG_MS = 6000;
/**
 * Most faces shown beside a game's player count. The row hides its third child in narrow
 * containers, which is the last face only as long as this is 3.
 */
const FACES = 3;

/** The season's games: when they begin, what they cost, and with whom one plays. */
export default function ChampionshipPage({ parameters, scope, page }: PageProps<'championship'>) {
  // Made once for the life of the page. The effect below runs only on mount and keeps these
  // signals and functions, so a new object on a later render would leave it with the old ones.
  const championship = useMemo(() => createChampionship(scope), []);
  const { schedule, failure, modes, own, registration, load } = championship;
  // The id of the chosen mode, or RANKING. 0n means that nothing is chosen yet; choose() tests for
  // it as a falsy value.
  const chosen = useSignal(0n);
  const showsRanking = chosen.value === RANKING;
  // Empty until the schedule is drawn, since the tabs are part of that branch. Until then leadDown
  // does nothing.
  const tabs = useRef<HTMLDivElement>(null);
  /** Games and ranking stand below one's own team, and are asked for from there. */
  const leadDown = () => tabs.current?.scrollIntoView({ behavior: 'smooth' });
  // Runs after the ranking has been drawn, so that its minimum height is there to scroll into. It
  // depends on the flag alone, so switching between modes does not move the page.
  useEffect(() => {
    if (showsRanking) leadDown();
  }, [showsRanking]);
  // An id that no mode has, such as 0n or one that is gone after a refresh, falls back to the
  // first mode. It is undefined for the ranking or without modes, and then neither rewards nor
  // games are drawn.
  const mode = showsRanking ? undefined : (modes.value.find(({ id }) => id === chosen.value) ?? modes.value[0]);

  /** "rank", "mode_2" or "2", as links say it; else the mode for which one has signed up. */
  function choose(tab: string | undefined) {
    // Both spellings are compared as text because ids are bigints: for 2n, "mode_2" and "2" match,
    // "mode_02" does not. This finds something only once the modes are loaded.
    const asked = modes.peek().find(({ id }) => tab === `mode_${id}` || tab === String(id));
    // A missing or unknown tab leaves an earlier choice alone. Only while chosen is still 0n does
    // it lead to the mode of the person's next game.
    if (tab === 'rank') chosen.value = RANKING;
    else if (asked) chosen.value = asked.id;
    else if (!chosen.peek()) showNextGames();
  }
  const showNextGames = () => {
    // A registration goes before the current team. With mode 3 registered and a team in mode 2
    // this gives 3n; with neither it gives 0n, which draws the first mode.
    chosen.value = registration.peek()?.info?.gameModeId ?? own.peek()?.team?.gameModeId ?? 0n;
  };
  function leadToGames() {
    showNextGames();
    leadDown();
  }
  // Asked anew at each call, because another page may have come on top while the steps below were
  // waiting.
  const isWelcome = () => page.isOnTop.peek();
  const tellNews = () =>
    showNotices(modes.peek(), isWelcome, (id) => {
      chosen.value = id;
      leadDown(); // below one's own team nobody would see it
    });
  async function refresh() {
    // The result goes back to PullRefresh. News follows only a load that succeeded, and is not
    // awaited, so that the refresh does not last as long as its dialogs.
    const isDone = await load();
    if (isDone) void tellNews();
    return isDone;
  }
  async function celebrate() {
    // A function rather than a value, so that the standing is read when the question comes up. No
    // standing or no "next" among its actions counts as no.
    const canGoOn = () => championship.standing()?.actions?.includes('next') ?? false;
    // Going on leads to the games and ends here; any other answer lets the remaining news follow.
    const goesOn = await greetVictory(isWelcome, { canGoOn, quit: championship.quit });
    if (goesOn) return leadToGames(); // all other news can wait until they have chosen one
    await tellNews();
  }

  useEffect(() => {
    // Turns the text of a link into an attempt to join. No text does nothing, unreadable text is
    // only logged, and the tab changes only when joining succeeded.
    async function answer(text: string | undefined) {
      if (!text) return;
      const invitation = readInvitation(text);
      if (!invitation) return logWarn('championship', 'this invitation can not be read');
      if (await championship.join(invitation)) showNextGames();
    }
    // Everything here waits for the load: choose() looks among the loaded modes, and the clock is
    // compared with the server time that has just come.
    void load().then(async () => {
      choose(parameters.championship_tab);
      // The schedule has only just been set, so the tabs may not be drawn yet. Waiting for the
      // next frame lets leadDown find them.
      if (parameters.top_tab) requestAnimationFrame(leadDown);
      if (hasWrongClock(schedule.peek())) showLocalizedToast('championship_not_on_time_hint');
      const tellWelcome = await welcomeNewcomer(); // may be what pays for the game they are invited to
      await answer(parameters.join_team);
      // The welcome itself is told after the invitation has been answered. Without anything to
      // tell there is no function, and the step is skipped.
      await tellWelcome?.(isWelcome);
      await celebrate();
    });
    leaveInPeaceWhile(isWelcome, scope, ['offer']);
    // For links that arrive while the page is open. No load comes first, and the scroll does not
    // wait for a frame as it does on opening. A link without a tab keeps the one that is chosen.
    const follow = ({ championship_tab, top_tab, join_team }: typeof parameters) => {
      choose(championship_tab);
      if (top_tab) leadDown();
      void answer(join_team);
    };
    subscribeEvent(championshipAsked, follow, scope);
    // Whoever waits here for the result of their game hears at once what it has brought them.
    const hear = ({ event }: ChampionPushMessage) => void (event.case === 'gameResult' && load().then(celebrate));
    // Other pushes are ignored. A result loads first, so that celebrate() works with the standing
    // after the game and not the one before it.
    subscribePush(ChampionPushMessageSchema, hear, scope);
  }, []);

  // A schedule goes before a failure: once there is one, a failed refresh leaves the content in
  // view. The error view appears only without a schedule, and the loading view only when there is
  // neither.
  return (
    <div class="in-room flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <ThemedTopBar
        title={lookupMessage('championship_entrance_v2_title')}
        actions={
          <>
            <Crystals since={schedule.value} />
            <CompactIconButton label={lookupMessage('more')} class="size-10" onPress={openMenu}>
              <Picture name="assets/common/ic_menu_light.webp" class="size-6" />
            </CompactIconButton>
          </>
        }
      />
      {schedule.value ? (
        <PullRefresh onRefresh={refresh} class="min-h-0 flex-1">
          <div class="flex flex-col gap-3 px-4 pb-8">
            <Season
              desc={schedule.value.season?.desc}
              points={schedule.value.bbPointEntrance?.currentRankPoint ?? 0}
              showRanking={() => choose('rank')}
            />
            {registration.value && <WithoutTeam registration={registration.value} championship={championship} />}
            {own.value?.team && <OwnTeam own={own.value} team={own.value.team} championship={championship} showGames={leadToGames} />}
            <div ref={tabs} class="flex flex-wrap gap-2">
              {modes.value.map(({ id, desc }) => (
                <Chip
                  key={id}
                  look="accent"
                  selected={id === mode?.id}
                  onPress={() => {
                    chosen.value = id;
                  }}
                >
                  {desc?.modeLabel?.value} {desc?.modeName?.value}
                </Chip>
              ))}
              <Chip
                look="accent"
                selected={showsRanking}
                icon={<Picture name="assets/championship/ic_integral_point.webp" class="size-4" />}
                onPress={() => {
                  // This turns showsRanking on, and the effect above then scrolls to the tabs. The
                  // chip of a mode only exchanges what is below.
                  chosen.value = RANKING;
                }}
              >
                {lookupMessage('championship_integral_title_rank')}
              </Chip>
            </div>
            {showsRanking && (
              <div class="min-h-[75cqh]">
                <Ranking round={schedule.value} />
              </div>
            )}
            {mode && <ModeRewards mode={mode} newcomerPoints={schedule.value.season?.freshmanExtraRp} />}
            <ul class="flex flex-col gap-2.5">
              {mode?.game.map((game) => (
                <Game key={game.id} game={game} championship={championship} />
              ))}
            </ul>
          </div>
        </PullRefresh>
      ) : failure.value ? (
        <NetworkErrorView error={failure.value} onRetry={load} class="my-auto" />
      ) : (
        <LoadingView class="my-auto" />
      )}
    </div>
  );
}

interface SeasonProps {
  desc: SeasonTextDesc | undefined;
  /** The person's own of this week */
  points: number;
  showRanking: () => void;
}

/** The season, what its best player wins each week, and how far the person has come */
const Season = ({ desc, points, showRanking }: SeasonProps) => (
  <header class="flex items-center gap-4 rounded-card bg-gradient-play deepened p-4">
    <Picture name="assets/championship/img_trophy.webp" class="size-16 shrink-0" />
    <div class="min-w-0 flex-1">
      <h2 class="font-bold text-xl">{desc?.name?.value}</h2>
      <p class="text-white/80 text-xs">{desc?.weeklyRankTitle?.value}</p>
      <p class="flex items-center gap-1 font-semibold text-base tabular-nums">
        {desc?.weeklyRankDesc?.value}
        <Picture name="assets/championship/ic_game_crystal.webp" class="size-5" />
      </p>
    </div>
    <button
      type="button"
      class="pressable touch-target flex shrink-0 flex-col items-center rounded-card-small bg-white/15 px-3 py-2 text-2xs"
      onClick={showRanking}
    >
      <b class="flex items-center gap-1 font-bold text-base tabular-nums">
        <Picture name="assets/championship/ic_integral_point.webp" class="size-4" />
        {points}
      </b>
      {lookupMessage('championship_integral_title_points')}
    </button>
  </header>
);

/** 9999, 12.34K. Cut, so that nobody seems to have more than they do. */
const formatCrystals = (count: number): string => (count < 10_000 ? `${count}` : `${Math.floor(count / 10) / 100}K`);

/** How many crystals one has, and the way to more. Fees and prizes come with a new schedule. */
function Crystals({ since }: { since: unknown }) {
  // The value of since is never read, only compared: a new schedule makes the effect run again and
  // asks for the balance anew.
  useEffect(() => void refreshCoinsQuietly(), [since]);
  // For the amount below, 12,349 becomes floor(1234.9) = 1234 and then 12.34K, where rounding
  // would give 12.35K. Millions stay in K as well: 1,000,000 reads 1000K.
  return (
    <button
      type="button"
      aria-label={lookupMessage('present_recharge')}
      class="pressable touch-target flex items-center gap-1 rounded-full bg-white/20 px-2 py-1 text-xs tabular-nums"
      onClick={() => void openWallet({ currency: 'crystal' })}
    >
      <Picture name="assets/championship/ic_game_crystal.webp" class="size-4" />
      {formatCrystals(balances.value.amethyst)}
      <Picture name="assets/championship/ic_add_rounded_light.webp" class="size-4" />
    </button>
  );
}

/** Whose clock is wrong may come late, by all that isn't counted down. */
function hasWrongClock(schedule: GetScheduleV3Resp | undefined): boolean {
  // Means something only right after loading, because the age of the schedule counts as error too,
  // and so does the time the answer was on its way. Without a server time no clock is called
  // wrong.
  return schedule?.serverTime !== undefined && Math.abs(timestampMs(schedule.serverTime) - Date.now()) > MOST_WRONG_MS;
}

const openMenu = () =>
  showActionSheet(
    [
      { label: lookupMessage('champion_menu_record'), action: () => void openPage('competition/record') },
      { label: lookupMessage('champion_menu_reward'), action: () => void openPage('competition/reward') },
      { label: lookupMessage('champion_menu_guild'), action: () => void showGuide() },
      {
        label: lookupMessage('champion_menu_rules'),
        action: () => void openWebPage('/omcCommonality/ac-competition-center/tournament-rule/?fullScreen=0'),
      },
      {
        label: lookupMessage('champion_menu_customer'),
        action: askForHelp,
      },
    ],
    { name: 'championship_menu', label: 'championship_entrance_v2_title', inRoom: true },
  );

/**
 * A row with two separate buttons: the text opens the teams of the game, the capsule signs up for
 * it. Whether the capsule can be pressed is decided by mayRegister alone; the lock is only a
 * picture.
 */
function Game({
  game,
  championship: { modes, ownGame, describe, mayRegister, register, showTeams },
}: {
  game: GameInfo;
  championship: Championship;
}) {
  const { gameTime, fee } = describe(game);
  // Both are needed: a game that is the person's own but not booked still offers to reserve a
  // place.
  const isOwn = ownGame.value?.id === game.id && game.bookStatus === GameBookStatus.GAME_BOOK_STATUS_BOOKED;
  // Made a plain number for the comparison and the message. At 0 neither faces nor count are
  // drawn.
  const players = Number(game.gamerCount);
  // Only an explicit false locks. A mode that isn't found, or one without an unlock status, counts
  // as open.
  const isLocked = modes.value.find(({ id }) => id === game.gameModeId)?.unlockStatus?.isUnlock === false;
  return (
    <li class="flex items-center gap-3 rounded-card bg-white/5 px-4 py-3">
      <button type="button" class="pressable min-w-0 flex-1 text-start" onClick={() => void showTeams(game.id)}>
        <p class="font-bold text-xl">
          <GameTime at={gameTime} />
          {game.roundIndex > 1 && (
            <span class="ms-2 font-semibold text-gold text-xs">
              {lookupMessage('championship_round')} {game.roundIndex}
            </span>
          )}
        </p>
        <p class="flex flex-wrap items-center gap-x-3 text-ink-quiet text-xs">
          <EntryFee fee={fee} />
          {players > 0 && (
            <span class="flex items-center gap-1 whitespace-nowrap @max-[340px]:[&>:nth-child(3)]:hidden">
              {game.displayUsers.slice(0, FACES).map((uid) => (
                <AvatarImage key={uid} uid={uid} size={16} />
              ))}
              {lookupMessage('championship_player_counts', { count: players })}
            </span>
          )}
        </p>
      </button>
      <CapsuleButton
        size="medium"
        class="text-sm!"
        look={isOwn ? 'outline' : 'accent'}
        icon={isLocked && <Picture name="assets/championship/ic_lock_outlined.webp" class="size-4" />}
        disabled={!mayRegister(game)}
        onPress={() => register(game)}
      >
        {lookupMessage(isOwn ? 'championship_game_reserved' : 'championship_game_reserve')}
      </CapsuleButton>
    </li>
  );
}
