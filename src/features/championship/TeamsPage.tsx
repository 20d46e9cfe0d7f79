/*
 * Lists the teams of one game page by page and lets the person join one of them. Two requests run
 * side by side: the paged list brings the teams, while the championship object brings the game and
 * the person's own team. Joining needs both, so the buttons stay disabled until the game has been
 * found. A successful join closes the page with true.
 */
import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { ApplyTeamInfo } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { PullRefreshList } from '#ui/PullRefreshList';
import { createPagedList } from '#ui/pagedList';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { createChampionship } from './championship';

/** The teams that have signed up for a game, and may have a place left. */
export default function TeamsPage({ parameters: { gameId = '' }, scope, page }: PageProps<'competition/teamApply'>) {
  // Made once, like the list below: signals and loaded pages would be lost if a later render made
  // them anew.
  const championship = useMemo(() => createChampionship(scope), []);
  const list = useMemo(
    () =>
      createPagedList<ApplyTeamInfo, bigint>({
        // Relies on each entry having its teamInfo, as the drawing of the entries does too.
        keyOf: ({ teamInfo }) => teamInfo!.id,
        // The first page is asked for without a position, which becomes 0n.
        async load(lastId = 0n) {
          const answer = await unaryCall(ChampionService.method.getTeamList, { gameId, lastId }, { silent: true });
          // A lastId of 0n is falsy and becomes undefined, which leaves no next page. Otherwise it
          // would ask for the first page again.
          return { items: answer.teams, next: answer.lastId || undefined };
        },
      }),
    [],
  );
  // Fills the modes in which the game is looked up, and the person's own team, which blocks
  // joining another.
  useEffect(() => void championship.load(), []);
  // Undefined while the modes are loading, and for good when no mode has a game with this id.
  const game = championship.modes.value.flatMap((mode) => mode.game).find(({ id }) => id === gameId);

  async function join(teamId: bigint) {
    if (!game) return;
    // The description of the game serves as the invitation, with the team added. When joining
    // fails the list is loaded again, since the place may have been taken meanwhile.
    if (await championship.join({ ...championship.describe(game), teamId })) page.close(true);
    else await list.refresh();
  }
  return (
    <div class="in-room flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <ThemedTopBar title={lookupMessage('competition_team_apply_page_title')} />
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        empty={<EmptyStateView text={lookupMessage('competition_team_apply_page_not_list_desc')} class="pt-20" />}
      >
        {({ teamInfo }) => {
          const { id, member, capacity, leaderId } = teamInfo!;
          // A leader who isn't among the members leaves the name in the title empty. The button
          // below is off for a full team, such as 5/5, and for anybody who already has a team.
          const leader = member.find(({ uid }) => uid === leaderId)?.nickname ?? '';
          return (
            <article class="mx-4 mb-3 flex items-center gap-3 rounded-card bg-white/10 p-4">
              <div class="min-w-0 flex-1">
                <h2 class="truncate font-semibold text-sm">
                  {lookupMessage('competition_team_apply_list_item_title', { teamLeaderName: leader })}
                </h2>
                <div class="mt-2 flex items-center gap-1">
                  {member.map(({ uid, nickname }) => (
                    <AvatarImage key={uid} uid={uid} size={32} label={nickname} />
                  ))}
                  <span class="ms-1 text-ink-quiet text-xs">
                    {member.length}/{capacity}
                  </span>
                </div>
              </div>
              <CapsuleButton
                size="medium"
                class="text-sm!"
                disabled={!game || member.length >= capacity || Boolean(championship.team.value)}
                onPress={() => void join(id)}
              >
                {lookupMessage('join_group')}
              </CapsuleButton>
            </article>
          );
        }}
      </PullRefreshList>
    </div>
  );
}
