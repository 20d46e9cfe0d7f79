/*
 * Shows a countdown to the game that somebody has signed up for alone, with buttons to found a
 * team, quit, or get into a team. The last of these depends on the time: first it leads to the
 * list of teams, later it starts automatching. Times come from the service, so they are either
 * converted to this device's clock or compared with the corrected time. The actions themselves
 * belong to `championship`.
 */
import { timestampDate, timestampMs } from '@bufbuild/protobuf/wkt';
import { longClockText } from '#core/clock';
import { openPage } from '#core/pages';
import { correctedNow, onThisClock } from '#core/serverClock';
import { lookupMessage } from '#l10n';
import type { GameRegisterInfo } from '#proto/champion/seasons_pb';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import type { Championship } from '../championship';
import { GameTime } from '../GameTime';

interface Props {
  /**
   * Its `info` may be missing, in which case nothing is shown.
   */
  registration: GameRegisterInfo;
  /**
   * Its functions are taken off the object and called on their own, so they must not rely on
   * `this`.
   */
  championship: Championship;
}

/** The game for which the person has signed up alone, and the ways into a team. Without any of them they get teammates in time. */
export function WithoutTeam({
  registration: { info, readyMatchTeammateTime },
  championship: { quit, found, automatch, invite, showTeams },
}: Props) {
  // The 0 stands in while there is no start time, because the hook below has to run on every
  // render, even one that ends in `null`.
  const begins = info?.beginTime ? timestampMs(info.beginTime) : 0;
  const secondsLeft = useSecondsLeft(onThisClock(begins));
  // Compares two service times, so nothing is converted here. With a `readyMatchTeammateTime` of
  // 18:50, a render at 18:49 offers the list of teams and one at 18:50 offers automatching.
  // Without that time, the list stays.
  const isNear = readyMatchTeammateTime !== undefined && correctedNow() >= timestampMs(readyMatchTeammateTime);
  // Must stay below the hooks: returning earlier would change their number between renders.
  if (!info) return null;
  // Founding a team leads on to `invite` only if `found` gives a true result; after a refusal or a
  // cancelled dialog nobody is invited.
  return (
    <section aria-label={lookupMessage('my_champion_title')} class="flex flex-col gap-3 rounded-card bg-[#1DC6E8]/20 p-4">
      <header class="flex flex-wrap items-center gap-x-2 gap-y-1 font-semibold text-gold text-sm">
        <Picture name="assets/championship/ic_date_gold.webp" class="size-4" />
        <span>
          <GameTime at={timestampDate(info.beginTime!)} /> {info.teamSize?.value} {info.mode?.value}
        </span>
        <span class="ms-auto text-accent-bright tabular-nums">{longClockText(secondsLeft)}</span>
        <button
          type="button"
          aria-label={lookupMessage('championship_competition_record')}
          class="pressable touch-target"
          onClick={() => void openPage('competition/apply_record')}
        >
          <Picture name="assets/championship/ic_championship_record.webp" class="size-6" />
        </button>
      </header>
      <p class="flex gap-1.5 text-white/80 text-xs">
        <Picture name="assets/championship/ic_detail.webp" class="size-4 shrink-0" />
        <span>
          {lookupMessage('champion_announcement_not_join_team')} {lookupMessage('championship_team_apply_hint_desc')}{' '}
          <button
            type="button"
            aria-label={lookupMessage('championship_auto_match_hint_dialog_title')}
            class="pressable touch-target relative inline-block align-middle"
            onClick={async () => (await import('../match/AutomatchDialog')).explainAutomatch()}
          >
            <Picture name="assets/championship/ic_question_yellow.webp" class="size-4" />
          </button>
        </span>
      </p>
      <div class="flex flex-wrap gap-3">
        <CapsuleButton look="quiet" size="medium" class="basis-full text-sm!" onPress={async () => (await found(info)) && invite()}>
          {lookupMessage('competition_team_apply_page_create_team_btn')}
        </CapsuleButton>
        <CapsuleButton look="quiet" size="medium" class="flex-1 text-sm!" onPress={quit}>
          {lookupMessage('my_champion_quit')}
        </CapsuleButton>
        {isNear ? (
          <CapsuleButton size="medium" class="flex-1 text-sm!" onPress={automatch}>
            {lookupMessage('championship_auto_team_match_dialog_positive_button')}
          </CapsuleButton>
        ) : (
          <CapsuleButton size="medium" class="flex-1 text-sm!" onPress={() => showTeams(info.id)}>
            {lookupMessage('my_champion_join')}
          </CapsuleButton>
        )}
      </div>
    </section>
  );
}
