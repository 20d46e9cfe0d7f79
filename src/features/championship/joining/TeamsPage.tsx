/*
 * Lists the teams signed up for one game and lets the person apply to one or found their own.
 * Pages of teams come through `list`, while the game's facts and the person's own team come from
 * `championship`. Applying goes through `applyToTeam` and `writeToLeader`, reloads both sources
 * and then sets `waits`, with which an effect closes the page once the person has a team. Leaving
 * passes through `page.mayLeave`, which may offer to found a team instead.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { ApplyStatus, type ApplyTeamInfo } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { createChampionship } from '../championship';
import { GameTime } from '../GameTime';
import { TeamPlaces } from '../Player';
import { applyToTeam, hasApplied, writeToLeader } from './applications';

/** Who goes back waits no longer for a slow answer. */
const SHORT_WAIT_MS = 1000;

/** The teams that have signed up for a game, and may have a place left. */
export default function TeamsPage({ parameters: { gameId = '' }, scope, page }: PageProps<'competition/teamApply'>) {
  // Made once per mount: `list` holds on to this object, so a new one on a later render would
  // leave the two working on different state.
  const championship = useMemo(() => createChampionship(scope), []);
  const list = useMemo(
    () =>
      createPagedList<ApplyTeamInfo, bigint>({
        keyOf: ({ teamInfo }) => teamInfo!.id,
        // Pages by cursor. Without one, `lastId` is `0n`, which is falsy, so the first page also
        // reloads the championship, without waiting for it. An answer with `lastId` 57n gives 57n
        // as `next`, and loading from there skips that reload; `0n` becomes `undefined` and is not
        // handed on as a cursor.
        async load(lastId = 0n) {
          if (!lastId) void championship.load();
          const answer = await unaryCall(ChampionService.method.getTeamList, { gameId, lastId }, { silent: true });
          return { items: answer.teams, next: answer.lastId || undefined };
        },
      }),
    [],
  );
  // Stays `undefined` until the modes are loaded, and for an id that none of them holds. The
  // facts, the founding button and the question on leaving all depend on it.
  const game = championship.modes.value.flatMap((mode) => mode.game).find(({ id }) => id === gameId);

  /** Who comes back from the conversation with a leader who has agreed sees their team. */
  const waits = useSignal(false);
  // Being on top is part of the condition so that the page doesn't close underneath the
  // conversation; the effect runs again when any signal it has read changes.
  useSignalEffect(() => {
    if (waits.value && page.isOnTop.value && !championship.hasNoTeam.value) page.close();
  });
  async function apply(team: ApplyTeamInfo) {
    const applyId = await applyToTeam(championship, team.teamInfo!);
    // The row was loaded before this application existed, so the new number has to replace its own
    // `applyId` before `writeToLeader` uses it.
    if (applyId) await writeToLeader({ ...team, applyId });
    await list.refresh();
    await championship.load(); // who led a team of one has given it up
    // Has to follow the reload. Before it, somebody who just gave up a team of one still counts as
    // having a team, and the effect could close the page at once.
    if (applyId !== undefined) waits.value = true;
  }
  async function found() {
    // Keeps the effect from closing the page when the new team shows up in `hasNoTeam`; the close
    // below is the one that passes `true`.
    waits.value = false;
    if (game && (await championship.found(game))) page.close(true);
  }
  page.mayLeave = async () => {
    const isLooking = game && championship.registration.peek()?.info?.id === game.id;
    // Nobody is asked who isn't signed up for this game or still has an open application. A failed
    // check counts as an open application, so an answer slower than 1000 ms lets the person go
    // too.
    if (!isLooking || (await hasApplied({ timeoutMs: SHORT_WAIT_MS }).catch(() => true))) return true;
    const wantsOwn = await showTwoButtonDialog({
      title: lookupMessage('competition_team_apply_exit_confirm_dialog_title'),
      confirmLabel: lookupMessage('competition_team_apply_exit_confirm_dialog_positive'),
      cancelLabel: lookupMessage('competition_team_apply_exit_confirm_dialog_negative'),
    });
    if (wantsOwn) await found();
    // An explicit `false` is the one answer that leaves. After `true`, `found` has either closed
    // the page itself or not succeeded, so this attempt to leave ends here.
    return wantsOwn === false;
  };
  const facts = game && [
    { label: lookupMessage('competition_team_apply_page_info_time'), value: <GameTime at={championship.describe(game).gameTime} /> },
    { label: lookupMessage('competition_team_apply_page_info_team_size'), value: game.teamSize?.value },
    { label: lookupMessage('competition_team_apply_page_info_mode'), value: game.mode?.value },
  ];
  return (
    <div class="in-room flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <ThemedTopBar
        title={lookupMessage('competition_team_apply_page_title')}
        actions={
          <CompactIconButton
            label={lookupMessage('championship_competition_record')}
            class="size-10"
            onPress={() => openPage('competition/apply_record')}
          >
            <Picture name="assets/championship/order.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1 px-4"
        header={
          <div class="flex flex-col gap-4 pb-3">
            {facts && (
              <dl class="grid grid-cols-3 rounded-xl bg-white/10 py-2">
                {facts.map(({ label, value }) => (
                  <div key={label} class="flex flex-col gap-1 px-2">
                    <dt class="truncate text-gold-pale text-xs">{label}</dt>
                    <dd class="text-sm">{value}</dd>
                  </div>
                ))}
              </dl>
            )}
            <button
              type="button"
              class="pressable flex items-center gap-1 rounded-card bg-gold/10 p-2 text-start text-gold text-xs"
              onClick={async () => (await import('../match/AutomatchDialog')).explainAutomatch()}
            >
              <Picture name="assets/championship/ic_hint_orange.webp" class="size-6 shrink-0" />
              {lookupMessage('championship_team_apply_hint_desc')}
            </button>
            <h2 class="text-xs">{lookupMessage('competition_team_apply_page_desc')}</h2>
          </div>
        }
        empty={
          <EmptyStateView
            picture="assets/default/empty_tournament.webp"
            text={lookupMessage('competition_team_apply_page_not_list_desc')}
            class="pt-10"
          />
        }
      >
        {(team) => <Team team={team} onJoin={() => apply(team)} />}
      </PullRefreshList>
      {game && championship.mayFound(game) && (
        <div class="p-4">
          <CapsuleButton wide icon={<Picture name="assets/championship/ic_add.webp" class="size-6" />} onPress={found}>
            {lookupMessage('competition_team_apply_page_create_team_btn')}
          </CapsuleButton>
        </div>
      )}
    </div>
  );
}

/** A team with its places, how strong it is, and the way into it */
function Team({ team: { teamInfo, applyStatus }, onJoin }: { team: ApplyTeamInfo; onJoin: () => unknown }) {
  const { leaderId, member, teamPower } = teamInfo!;
  // Falls back to an empty name when the leader isn't among the listed members.
  const teamLeaderName = member.find(({ uid }) => uid === leaderId)?.nickname ?? '';
  // Just `APPLYING` replaces the button with a text; after a rejection or a withdrawal the person
  // can ask again.
  return (
    <article class="mb-3 flex flex-col gap-3 rounded-card bg-white/10 p-4">
      <h3 class="truncate font-semibold text-sm">{lookupMessage('competition_team_apply_list_item_title', { teamLeaderName })}</h3>
      <TeamPlaces team={teamInfo!} />
      <div class="flex min-h-8 items-center gap-3 border-white/5 border-t pt-3">
        <span class="min-w-0 flex-1 text-white/50 text-xs">{teamPower && `${lookupMessage('team_power')} ${teamPower}`}</span>
        {applyStatus === ApplyStatus.APPLYING ? (
          <span class="font-semibold text-white/50 text-xs">{lookupMessage('competition_team_apply_list_item_applied')}</span>
        ) : (
          <CapsuleButton size="medium" class="text-sm!" onPress={onJoin}>
            {lookupMessage('join_group')}
          </CapsuleButton>
        )}
      </div>
    </article>
  );
}
