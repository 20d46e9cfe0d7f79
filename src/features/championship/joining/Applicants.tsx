/*
 * Lists the applications to a team and lets the leader accept, decline or chat with each
 * applicant. Two signals drive the rows: one holds the applications, the other marks those being
 * answered, and a marked row shows its progress or outcome in place of the buttons. An answer
 * marks the row, sends the decision, shows the result briefly, drops the row and loads the list
 * again. Loading respects the marks, so a refresh that arrives in the middle of an answer does not
 * pull a row away or bring its buttons back.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { toChatByUid } from '#features/chat';
import { RankBadge } from '#features/profile/gameCards/RankBadge';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { JoinTeamApply } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { answerApplication } from './applications';

/**
 * How long a row shows the answer before it leaves the list, in milliseconds.
 */
const DECIDED_MS = 1000;

/** Who would like to play in the team that the person leads. Asked anew with each new `since`; `onOthers` shows other teams. */
export function Applicants({ since, onOthers }: { since: unknown; onOthers: () => unknown }) {
  // The rows in the order shown. A row stays here while it is being answered, even if the service
  // no longer lists it.
  const waiting = useSignal<readonly JoinTeamApply[]>([]);
  /** Those who are being answered, and for a moment what the answer was */
  const decided = useSignal<ReadonlyMap<bigint, PlainMessageKey | undefined>>(new Map());
  // Folding hides the list but keeps its rows mounted, and answers in progress go on.
  const isFolded = useSignal(false);
  // Merges the service's list with the rows that are being answered. If the request fails, the
  // rows already shown stay as they are.
  async function load() {
    try {
      const { list } = await unaryCall(ChampionService.method.getJoinTeamApplyList, {}, { silent: true });
      // Both signals are read after the request has returned, so an answer begun meanwhile counts
      // too. With rows A and B, A marked, and a reply of A and C, the result is A, C: A is kept
      // from the old rows, its copy in the reply is skipped, and B is gone.
      const shown = waiting.peek().filter(({ applyId }) => decided.peek().has(applyId));
      waiting.value = [...shown, ...list.filter(({ applyId }) => !decided.peek().has(applyId))];
    } catch (error) {
      logWarn('championship', 'who has applied is not known', error);
    }
  }
  // The value is compared by identity, so an object built anew on each render would send a request
  // on each render.
  useEffect(() => void load(), [since]);
  // Takes one application from the tap to its removal. If the answer does not succeed, the mark is
  // cleared without an outcome and the row gets its buttons back, provided the service still lists
  // it.
  const answer = async (applyId: bigint, agrees: boolean) => {
    const mark = (text?: PlainMessageKey) => {
      // A new Map is needed because a signal notifies on a new reference, not on a change inside
      // the old one.
      decided.value = new Map(decided.peek()).set(applyId, text);
    };
    // Marked without a text before the request, which replaces the buttons with the loading mark
    // and prevents a second answer.
    mark();
    if (await answerApplication(applyId, agrees)) {
      mark(agrees ? 'championship_team_apply_agreed' : 'championship_team_apply_refused');
      await new Promise((resolve) => setTimeout(resolve, DECIDED_MS));
      // The row goes before its mark does; the other way round it would count as open again.
      waiting.value = waiting.peek().filter((one) => one.applyId !== applyId);
    }
    // Has to come before the load, which would otherwise hold on to a marked row and ignore what
    // the service says about it.
    decided.value = new Map([...decided.peek()].filter(([id]) => id !== applyId));
    await load();
  };
  // Counts the rows still awaiting an answer: with three rows and one marked, the title says 2.
  const open = waiting.value.filter(({ applyId }) => !decided.value.has(applyId)).length;

  return (
    <section class="flex flex-col gap-2">
      <h3 class="font-semibold text-white/80 text-xs">{lookupMessage('championship_team_apply_title', { num: open })}</h3>
      {waiting.value.length ? (
        <p class="text-2xs text-gold">{lookupMessage('my_tournament_prompt')}</p>
      ) : (
        <p class="text-white/80 text-xs">
          {lookupMessage('championship_team_apply_no_applied')}{' '}
          <button type="button" class="touch-target text-accent-bright underline" onClick={() => void onOthers()}>
            {lookupMessage('championship_team_apply_join_other')}
          </button>
        </p>
      )}
      {/* The team's buttons and the games below stay in reach, however many apply. */}
      <ul class="flex max-h-69 flex-col gap-2 overflow-y-auto" hidden={isFolded.value}>
        {waiting.value.map(({ applyId, memberInfo }) => (
          <li key={applyId} class="flex items-center gap-2 rounded-xl bg-white/10 p-2 text-xs">
            <button
              type="button"
              aria-label={memberInfo?.nickname}
              class="pressable"
              onClick={() => void openPage('myHome', { uid: memberInfo!.uid })}
            >
              <AvatarImage uid={memberInfo!.uid} size={32} />
            </button>
            <span class="flex min-w-0 flex-1 flex-col items-start gap-0.5">
              <bdi class="max-w-full truncate font-semibold">{memberInfo?.nickname}</bdi>
              <RankBadge gameId="mobile_legends" uid={memberInfo!.uid} />
            </span>
            {decided.value.has(applyId) ? (
              <Decision text={decided.value.get(applyId)} />
            ) : (
              <>
                <CompactIconButton label={lookupMessage('chat_group_decline')} class="size-8" onPress={() => answer(applyId, false)}>
                  <Picture name="assets/championship/ic_tournament_close.webp" class="size-4" />
                </CompactIconButton>
                <CapsuleButton look="quiet" size="small" onPress={() => void toChatByUid(memberInfo!.uid, { name: memberInfo!.nickname })}>
                  {lookupMessage('championship_to_chat')}
                </CapsuleButton>
                <CapsuleButton size="small" onPress={() => answer(applyId, true)}>
                  {lookupMessage('championship_team_apply_agree')}
                </CapsuleButton>
              </>
            )}
          </li>
        ))}
      </ul>
      {waiting.value.length > 0 && (
        <button
          type="button"
          aria-expanded={!isFolded.value}
          aria-label={lookupMessage('championship_team_apply_title', { num: open })}
          class="pressable touch-target grid h-3 w-4 place-items-center self-center rounded-full bg-white/10"
          onClick={() => {
            isFolded.value = !isFolded.value;
          }}
        >
          <Picture name={isFolded.value ? 'assets/common/ic_arrows_fold.webp' : 'assets/common/ic_arrow_unfold.webp'} class="size-2" />
        </button>
      )}
    </section>
  );
}

/**
 * A mark without a text means that the answer is still under way. That is why the row asks the map
 * with has and not get, which would give undefined for an unmarked row as well.
 */
const Decision = ({ text }: { text: PlainMessageKey | undefined }) =>
  text ? <span class="font-semibold text-white/50">{lookupMessage(text)}</span> : <LoadingMark size={16} class="text-white/50" />;
