/*
 * Shows the person's own applications to teams as a list that can be pulled to refresh. Each entry
 * names the team's leader, the state of the application and when it was made. While an application
 * is still pending, its entry also offers to withdraw it or to write to the leader. Withdrawing
 * goes through a confirmation and then refreshes the list, so the new state comes from the service
 * and is not patched in locally.
 */
import { timestampDate } from '@bufbuild/protobuf/wkt';
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { ApplyStatus, type ApplyTeamInfo, GetTeamListListType } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { dayTimeText } from '../GameTime';
import { TeamPlaces } from '../Player';
import { applicationStatusText, writeToLeader } from './applications';

/** The teams in which the person would like to play, or wanted to. */
export default function ApplicationsPage(_props: PageProps<'competition/apply_record'>) {
  // Created once per mounted page. A list built on each render would lose its loaded entries, and
  // withdraw would refresh a different one from the one shown.
  const list = useMemo(
    () =>
      createPagedList<ApplyTeamInfo, bigint>({
        // An application is identified by its own id, not by the team.
        keyOf: ({ applyId }) => applyId,
        // Fetches the entries in one request and hands over the teams of the reply as the items.
        // The call is silent, as a failure is left to the list.
        async load() {
          const listType = GetTeamListListType.LIST_MY_APPLY;
          return { items: (await unaryCall(ChampionService.method.getTeamList, { listType }, { silent: true })).teams };
        },
      }),
    [],
  );
  // Asks first, and leaves both the application and the list alone if the person backs out.
  async function withdraw(applyId: bigint) {
    const sure = await showTwoButtonDialog({
      message: lookupMessage('championship_competition_confirm_withdraw'),
      // The request is handed to the dialog as its confirm action, so it belongs to the confirming
      // tap and not to the code after the dialog.
      onConfirm: () => unaryCall(ChampionService.method.recallTeamApply, { applyId }),
    });
    // The refreshed entry carries its new status, and once that is no longer APPLYING the two
    // buttons disappear.
    if (sure) await list.refresh();
  }
  return (
    <div class="in-room flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <ThemedTopBar title={lookupMessage('championship_competition_record')} />
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1 px-4"
        empty={<EmptyStateView picture="assets/default/empty_tournament.webp" text={lookupMessage('competition_no_applications')} />}
      >
        {(application) => {
          // The whole application is kept as well as its fields, because writeToLeader takes it
          // entire.
          const { teamInfo, applyTime, applyStatus, applyId } = application;
          // An application may come without its team. The defaults then give an empty member list,
          // so the leader's name is blank and the places are left out, while status and time still
          // show.
          const { member = [], leaderId = 0n } = teamInfo ?? {};
          // The team carries only the leader's id, so the name is looked up among its members. A
          // leader who is not among them gives an empty name.
          const teamLeaderName = member.find(({ uid }) => uid === leaderId)?.nickname ?? '';
          return (
            <article class="mb-3 flex flex-col gap-3 rounded-card bg-white/5 p-4 text-xs">
              <h2 class="flex items-center justify-between gap-2 font-semibold">
                <span class="truncate">{lookupMessage('competition_team_apply_list_item_title', { teamLeaderName })}</span>
                <span class="shrink-0 text-white/50">{applicationStatusText(applyStatus)}</span>
              </h2>
              {teamInfo && <TeamPlaces team={teamInfo} />}
              <p class="flex items-center gap-2 text-white/50">
                <span class="flex-1 tabular-nums">{applyTime && dayTimeText(timestampDate(applyTime))}</span>
                {applyStatus === ApplyStatus.APPLYING && (
                  <>
                    <CapsuleButton size="small" look="outline" onPress={() => withdraw(applyId)}>
                      {lookupMessage('championship_competition_withdraw')}
                    </CapsuleButton>
                    <CapsuleButton size="small" onPress={() => writeToLeader(application)}>
                      {lookupMessage('championship_competition_chat')}
                    </CapsuleButton>
                  </>
                )}
              </p>
            </article>
          );
        }}
      </PullRefreshList>
    </div>
  );
}
