import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { isSameDay } from '#core/clock';
import { subscribeEvent } from '#core/events';
import { logWarn } from '#core/log';
import { openPage, type PageProps } from '#core/pages';
import { championshipAsked } from '#core/pages/home';
import { currentUserId } from '#core/session';
import { openRoomByLink } from '#features/room';
import { currentLanguage, lookupMessage } from '#l10n';
import type { GameInfo, TeamInfo } from '#proto/champion/team_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Chip } from '#ui/chips';
import { leaveInPeaceWhile } from '#ui/overlay';
import { PullRefresh } from '#ui/PullRefresh';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { type Championship, createChampionship, EntryFee } from './championship';
import { readInvitation } from './invitation';
import { Ranking } from './Ranking';

/** Stands among the modes, whose numbers begin with 1. */
const RANKING = -1n;

/** The season's games: when they begin, what they cost, and with whom one plays. */
export default function ChampionshipPage({ parameters, scope, page }: PageProps<'championship'>) {
  const championship = useMemo(() => createChampionship(scope), []);
  const { schedule, failure, modes, team, load } = championship;
  const chosen = useSignal(0n);
  const showsRanking = chosen.value === RANKING;
  const mode = showsRanking ? undefined : (modes.value.find(({ id }) => id === chosen.value) ?? modes.value[0]);

  useEffect(() => {
    async function answer(text: string | undefined) {
      if (!text) return;
      const invitation = readInvitation(text);
      if (invitation) await championship.join(invitation);
      else logWarn('championship', 'this invitation can not be read');
    }
    void load().then(() => answer(parameters.join_team));
    leaveInPeaceWhile(() => page.isOnTop.peek(), scope);
    subscribeEvent(championshipAsked, ({ join_team }) => void answer(join_team), scope);
  }, []);

  return (
    <div class="in-room flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <ThemedTopBar title={lookupMessage('championship_entrance_v2_title')} />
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
            {team.value && <OwnTeam team={team.value} championship={championship} />}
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

function OwnTeam({ team, championship: { ownGame, describe, invite, quit, remove } }: { team: TeamInfo; championship: Championship }) {
  const isFull = team.member.length >= team.capacity;
  return (
    <section class="flex flex-col gap-3 rounded-card bg-white/10 p-4">
      <h2 class="flex items-center justify-between font-semibold text-base">
        {lookupMessage('championship_game_reserved')}
        {ownGame.value && <Time at={describe(ownGame.value).gameTime} />}
      </h2>
      <ul class="flex gap-3">
        {Array.from({ length: team.capacity }, (_, index) => {
          const member = team.member[index];
          const mayRemove = team.leaderId === currentUserId.value && member?.uid !== team.leaderId;
          return (
            <li key={index} class="flex w-12 flex-col items-center gap-1 text-2xs">
              {member ? (
                <button
                  type="button"
                  aria-label={member.nickname}
                  class="pressable"
                  onClick={() => void (mayRemove ? remove(member) : openPage('myHome', { uid: member.uid }))}
                >
                  <AvatarImage uid={member.uid} size={44} />
                </button>
              ) : (
                <span class="grid size-11 place-items-center rounded-full border border-white/30 border-dashed">
                  <Picture name="assets/championship/ic_add.webp" class="size-4" />
                </span>
              )}
              <bdi class="w-full truncate text-center">{member?.nickname}</bdi>
            </li>
          );
        })}
      </ul>
      {!isFull && (
        <p class="text-ink-quiet text-xs">{lookupMessage('championship_reserve_invite_team_hint', { capacity: team.capacity })}</p>
      )}
      <div class="flex gap-3">
        <CapsuleButton look="quiet" size="medium" class="flex-1 text-sm!" onPress={() => void quit()}>
          {lookupMessage('cancel')}
        </CapsuleButton>
        {team.tempChannelId > 0n ? (
          <CapsuleButton size="medium" class="flex-1 text-sm!" onPress={() => openRoomByLink(team.tempChannelId, { channel_source: 58 })}>
            {lookupMessage('championship_enter_room_dialog_enter_button')}
          </CapsuleButton>
        ) : (
          !isFull && (
            <CapsuleButton size="medium" class="flex-1 text-sm!" onPress={invite}>
              {lookupMessage('championship_im_invite_button')}
            </CapsuleButton>
          )
        )}
      </div>
    </section>
  );
}

/** "18:00", with the day when it is another one */
function Time({ at }: { at: Date }) {
  const time = new Intl.DateTimeFormat(currentLanguage.value, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' }).format(at);
  return (
    <span class="tabular-nums">
      {!isSameDay(at) && <span class="me-1 text-ink-quiet text-xs">{lookupMessage('championship_games_tomorrow')}</span>}
      {time}
    </span>
  );
}

function Game({ game, championship: { team, ownGame, describe, register, load } }: { game: GameInfo; championship: Championship }) {
  const { gameTime, fee } = describe(game);
  const isOwn = ownGame.value?.id === game.id;
  const players = Number(game.gamerCount);
  return (
    <li class="flex items-center gap-3 rounded-card bg-white/5 px-4 py-3">
      <button
        type="button"
        class="pressable min-w-0 flex-1 text-start"
        onClick={() => void openPage('competition/teamApply', { gameId: game.id }).then(load)}
      >
        <p class="font-bold text-xl">
          <Time at={gameTime} />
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
        disabled={Boolean(team.value)}
        onPress={() => void register(game)}
      >
        {lookupMessage(isOwn ? 'championship_game_reserved' : 'championship_game_reserve')}
      </CapsuleButton>
    </li>
  );
}
