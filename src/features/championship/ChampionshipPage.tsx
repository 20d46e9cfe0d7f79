import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { subscribeEvent } from '#core/events';
import { logWarn } from '#core/log';
import { openPage, type PageProps } from '#core/pages';
import { championshipAsked } from '#core/pages/home';
import { lookupMessage } from '#l10n';
import { GameBookStatus, type GameInfo } from '#proto/champion/team_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CompactIconButton } from '#ui/CompactIconButton';
import { Chip } from '#ui/chips';
import { leaveInPeaceWhile, showActionSheet } from '#ui/overlay';
import { PullRefresh } from '#ui/PullRefresh';
import { Picture } from '#ui/pictures/Picture';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { type Championship, createChampionship, EntryFee } from './championship';
import { GameTime } from './GameTime';
import { showGuide } from './guide';
import { readInvitation } from './invitation';
import { OwnTeam } from './OwnTeam';
import { Ranking } from './Ranking';
import { greetVictory } from './VictoryDialog';

/** Stands among the modes, whose numbers begin with 1. */
const RANKING = -1n;

/** The season's games: when they begin, what they cost, and with whom one plays. */
export default function ChampionshipPage({ parameters, scope, page }: PageProps<'championship'>) {
  const championship = useMemo(() => createChampionship(scope), []);
  const { schedule, failure, modes, own, load } = championship;
  const chosen = useSignal(0n);
  const showsRanking = chosen.value === RANKING;
  const mode = showsRanking ? undefined : (modes.value.find(({ id }) => id === chosen.value) ?? modes.value[0]);

  const showNextGames = () => {
    chosen.value = own.peek()?.team?.gameModeId ?? 0n;
  };
  async function celebrate() {
    const choice = await greetVictory(() => page.isOnTop.peek());
    if (choice === 'next') showNextGames();
    if (choice === 'quit') await championship.quit();
  }

  useEffect(() => {
    async function answer(text: string | undefined) {
      if (!text) return;
      const invitation = readInvitation(text);
      if (invitation) await championship.join(invitation);
      else logWarn('championship', 'this invitation can not be read');
    }
    void load().then(async () => {
      await answer(parameters.join_team);
      await celebrate();
    });
    leaveInPeaceWhile(() => page.isOnTop.peek(), scope);
    subscribeEvent(championshipAsked, ({ join_team }) => void answer(join_team), scope);
  }, []);

  return (
    <div class="in-room flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <ThemedTopBar
        title={lookupMessage('championship_entrance_v2_title')}
        actions={
          <CompactIconButton label={lookupMessage('more')} class="size-10" onPress={openMenu}>
            <Picture name="assets/common/ic_menu_light.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      {schedule.value ? (
        <PullRefresh onRefresh={load} class="min-h-0 flex-1">
          <div class="flex flex-col gap-3 px-4 pb-8">
            <header class="flex items-center gap-4 rounded-card bg-linear-to-br from-violet to-link p-4">
              <Picture name="assets/championship/img_trophy.webp" class="size-16 shrink-0" />
              <div>
                <h2 class="font-bold text-xl">{schedule.value.season?.desc?.name?.value}</h2>
                <p class="text-white/80 text-xs">{lookupMessage('championship_entrance_join_card_content')}</p>
              </div>
            </header>
            {own.value?.team && <OwnTeam own={own.value} team={own.value.team} championship={championship} showGames={showNextGames} />}
            <div class="flex flex-wrap gap-2">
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
                  chosen.value = RANKING;
                }}
              >
                {lookupMessage('championship_integral_title_rank')}
              </Chip>
            </div>
            {showsRanking && <Ranking round={schedule.value} />}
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

const openMenu = () =>
  showActionSheet(
    [
      { label: lookupMessage('champion_menu_record'), action: () => void openPage('competition/record') },
      { label: lookupMessage('champion_menu_reward'), action: () => void openPage('competition/reward') },
      { label: lookupMessage('champion_menu_guild'), action: () => void showGuide() },
      { label: lookupMessage('champion_menu_customer'), action: () => void openPage('mySettingFeedback') },
    ],
    { name: 'championship_menu', inRoom: true },
  );

function Game({ game, championship: { ownGame, describe, mayRegister, register, load } }: { game: GameInfo; championship: Championship }) {
  const { gameTime, fee } = describe(game);
  const isOwn = ownGame.value?.id === game.id && game.bookStatus === GameBookStatus.GAME_BOOK_STATUS_BOOKED;
  const players = Number(game.gamerCount);
  return (
    <li class="flex items-center gap-3 rounded-card bg-white/5 px-4 py-3">
      <button
        type="button"
        class="pressable min-w-0 flex-1 text-start"
        onClick={() => void openPage('competition/teamApply', { gameId: game.id }).then(load)}
      >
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
          {players > 0 && lookupMessage('championship_player_counts', { count: players })}
        </p>
      </button>
      <CapsuleButton
        size="medium"
        class="text-sm!"
        look={isOwn ? 'outline' : 'accent'}
        disabled={!mayRegister(game)}
        onPress={() => void register(game)}
      >
        {lookupMessage(isOwn ? 'championship_game_reserved' : 'championship_game_reserve')}
      </CapsuleButton>
    </li>
  );
}
