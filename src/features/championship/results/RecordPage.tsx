/*
 * Lists the person's past games page by page, each as a card with its time, round, result and both
 * teams. The list passes a token from one answer into the next request until an answer brings an
 * empty one. Each card works out for itself which team is the person's own, since the order in the
 * record doesn't tell it, and puts that team first. A game without a victory or defeat gets a
 * plain text instead of the coloured word.
 */
import { timestampDate } from '@bufbuild/protobuf/wkt';
import { useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { ChampionService } from '#proto/champion/champion_pb';
import { TeamGameResult as Result, TeamGameStatus as State } from '#proto/champion/enums_pb';
import type { GameHistory } from '#proto/champion/matches_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { dayTimeText } from '../GameTime';
import { Player } from '../Player';
import { Outcome } from './Outcome';

/** The person's past games: against whom they were, and how they ended. */
export default function RecordPage(_props: PageProps<'competition/record'>) {
  // Made once for the life of the page. A new list on each render would lose the pages loaded so
  // far.
  const list = useMemo(
    () =>
      createPagedList<GameHistory, Uint8Array>({
        // The id of the record identifies an entry, so each game in the answer must carry its
        // record.
        keyOf: ({ teamGameRecord }) => teamGameRecord!.id,
        async load(loadMore) {
          const answer = await unaryCall(ChampionService.method.getGameHistory, { loadMore }, { silent: true });
          // An empty token ends the list. It has to become undefined, because an empty byte array
          // is truthy and could pass for a further page.
          return { items: answer.gameHistory, next: answer.loadMore.length ? answer.loadMore : undefined };
        },
      }),
    [],
  );
  return (
    <div class="in-room flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <ThemedTopBar title={lookupMessage('champion_record_page_title')} />
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1 px-4"
        empty={<EmptyStateView picture="assets/default/empty_tournament.webp" text={lookupMessage('competition_no_games')} />}
      >
        {(game) => <PastGame game={game} />}
      </PullRefreshList>
    </div>
  );
}

function PastGame({ game: { teamGameRecord, gameResult, gameStatus } }: { game: GameHistory }) {
  // A missing record leaves a card without teams instead of failing.
  const { info, team = [] } = teamGameRecord ?? {};
  const isOwn = ({ member }: (typeof team)[number]) => member.some(({ uid }) => uid === currentUserId.value);
  // Sorts the own team to the front: for [theirs, ours] the comparison gives 1 - 0 = 1, which
  // swaps them. The sort works on a copy, so the message in the list stays as it came, and if
  // neither team has the person, the order is kept.
  const [own, other] = team.toSorted((one, another) => Number(isOwn(another)) - Number(isOwn(one)));
  // Either team may be undefined when the record names fewer than two, so each is tested before it
  // is drawn. The second one is marked as the opponent by identity, which relies on the sorting
  // above.
  return (
    <article class="mb-3 flex flex-col gap-3 rounded-card bg-white/10 p-4">
      <h2 class="flex items-center gap-2 font-semibold text-sm">
        <span class="min-w-0 flex-1 truncate">
          {info?.beginTime && dayTimeText(timestampDate(info.beginTime))} {lookupMessage('championship_round')} {info?.roundIndex}
          <span class="ms-2 font-normal text-white/80 text-xs">
            {info?.teamSize?.value} {info?.mode?.value}
          </span>
        </span>
        {gameResult === Result.TEAM_GAME_RESULT_WIN || gameResult === Result.TEAM_GAME_RESULT_LOSE ? (
          <Outcome result={gameResult} />
        ) : (
          <span class="font-normal text-white/50 text-xs">
            {lookupMessage(gameStatus === State.TEAM_GAME_STATUS_PLAYING ? 'championship_game_status_playing' : 'champion_game_result_end')}
          </span>
        )}
      </h2>
      {[own, other].map(
        (one) =>
          one && (
            <ul key={one.id} class="flex gap-2.5">
              {one.member.map((player) => (
                <Player
                  key={player.uid}
                  player={player}
                  isOpponent={one === other}
                  onOpen={() => void openPage('myHome', { uid: player.uid })}
                />
              ))}
            </ul>
          ),
      )}
    </article>
  );
}
