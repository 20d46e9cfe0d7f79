/*
 * Lets the leader choose how a game ended, add the screenshots asked for and send both before a
 * deadline. One report object, fetched before the form appears, holds the choice and the pictures
 * in signals, and the parts of the form write straight into them. What the form then asks for and
 * whether something is still missing is read back from the same report. Sending goes through the
 * report too, and the page closes only after success or once the deadline has passed.
 */
import type { Signal } from '@preact/signals';
import { useSignal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { longClockText } from '#core/clock';
import type { PageProps } from '#core/pages';
import { ServiceError } from '#core/rpc';
import { openGame } from '#features/people/openGame';
import { askForHelp } from '#features/profile/help/customerService';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { TeamGameResult as Result } from '#proto/champion/enums_pb';
import { Fetched } from '#ui/lists/Fetched';
import { pickMedia } from '#ui/media/pickMedia';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { Outcome } from './Outcome';
import { createReport, type Report, type Screenshot } from './report';

/** The leader of a team tells how its game ended, and shows it. */
export default function SubmitResultPage({ page }: PageProps<'competition/submitResult'>) {
  return (
    <div class="in-room flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <ThemedTopBar
        title={lookupMessage('champion_result_submit_title')}
        actions={
          <CompactIconButton label={lookupMessage('champion_menu_customer')} class="size-10" onPress={askForHelp}>
            <Picture name="assets/championship/report.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <Fetched fetch={createReport} class="my-auto">
        {(report) => <Form report={report} close={() => page.close()} />}
      </Fetched>
    </div>
  );
}

/**
 * Gets a report that is already loaded, so its fields can be read without checks for a pending
 * state.
 */
function Form({ report, close }: { report: Report; close: () => void }) {
  const { result, profilePicture, resultPicture, needs, tip, missing, others, isPractice, deadline } = report;
  const secondsLeft = useSecondsLeft(deadline);

  async function submit() {
    // The button stays on the screen after the clock has run out, so the deadline is checked again
    // with each press. A late press closes the page and sends nothing.
    if (Date.now() >= deadline) return close();
    // Holds the key of the text that says what is missing, or nothing when the report is complete.
    // The button only looks quiet in the first case and can still be pressed, so that this text
    // can be shown. Reading with peek makes no subscription, which a handler doesn't need.
    if (missing.peek()) return showLocalizedToast(missing.peek()!);
    try {
      // Closing has to wait for this: if sending fails, the form stays open with the choice and
      // the pictures in place for another try.
      await report.submit();
      showLocalizedToast('champion_result_submit_toast_submit_success');
      close();
    } catch (error) {
      // An error from the service is shown as such; anything else is reported as a failed upload.
      if (error instanceof ServiceError) showRequestError(error);
      else showLocalizedToast('champion_result_submit_toast_upload_fail');
      // Thrown again after the message, so the promise given to the button is rejected and doesn't
      // look like a success.
      throw error;
    }
  }
  // The sections for screenshots come and go with what the report needs. A tip for the result
  // picture replaces the usual hint and also removes the example behind it.
  return (
    <>
      <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pt-2 pb-6">
        <p class="text-sm">{lookupMessage('champion_result_submit_hint')}</p>
        {isPractice && <p class="rounded-chip bg-white/10 p-3 text-white/80 text-xs">{lookupMessage('championship_practice_hint')}</p>}
        <div class="grid grid-cols-2 gap-2">
          <MainResult report={report} value={Result.TEAM_GAME_RESULT_WIN} />
          <MainResult report={report} value={Result.TEAM_GAME_RESULT_LOSE} />
        </div>
        <OtherResults options={others.map(({ key, val }) => ({ text: key?.value ?? '', value: val }))} result={result} />
        {needs.value.profile && (
          <ScreenshotBox
            picture={profilePicture}
            title="champion_result_submit_screenshot_game_profile_title"
            hint={lookupMessage('champion_result_submit_upload_hint1')}
            example="assets/championship/img_game_info.webp"
          />
        )}
        {needs.value.result && (
          <ScreenshotBox
            picture={resultPicture}
            title="champion_result_submit_screenshot_game_result_title"
            hint={tip.value || lookupMessage('champion_result_submit_upload_hint2')}
            example={tip.value ? undefined : 'assets/championship/img_game_result.webp'}
          />
        )}
      </div>
      <footer class="flex flex-col gap-3 p-4">
        {secondsLeft > 0 && (
          <p class="flex items-center justify-center gap-1 font-semibold text-xs tabular-nums">
            <Picture name="assets/championship/ic_clock.webp" class="size-3" />
            {longClockText(secondsLeft)}
          </p>
        )}
        <CapsuleButton wide look={missing.value ? 'quiet' : 'accent'} onPress={submit}>
          {lookupMessage('champion_result_submit_submit_button')}
        </CapsuleButton>
      </footer>
    </>
  );
}

const Mark = ({ isChosen }: { isChosen: boolean }) => (
  <Picture name={isChosen ? 'assets/channel/ic_choose_on.webp' : 'assets/championship/ic_result_unselected.webp'} class="size-4 shrink-0" />
);

/**
 * Shares one signal with the list of other results, so choosing here takes the mark away there,
 * and the other way round.
 */
function MainResult({ report: { result }, value }: { report: Report; value: Result }) {
  const isChosen = result.value === value;
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      class={`pressable flex h-20 flex-col items-center justify-center gap-2 rounded-xl border-[1.5px] border-white/15 ${isChosen ? 'bg-white/10' : ''}`}
      onClick={() => {
        result.value = value;
      }}
    >
      <Outcome result={value} class="text-xl" />
      <Mark isChosen={isChosen} />
    </button>
  );
}

function OtherResults({ options, result }: { options: readonly { text: string; value: Result }[]; result: Signal<Result> }) {
  // Concerns only the view: folding the list keeps a result chosen in it, and choosing one doesn't
  // fold the list.
  const isOpen = useSignal(false);
  return (
    <div class="shrink-0 overflow-hidden rounded-xl border-[1.5px] border-white/15 bg-white/10">
      <button
        type="button"
        aria-expanded={isOpen.value}
        class="pressable flex min-h-11 w-full items-center justify-between px-4 font-semibold text-sm"
        onClick={() => {
          isOpen.value = !isOpen.value;
        }}
      >
        {lookupMessage('champion_result_submit_other')}
        <Picture
          name={isOpen.value ? 'assets/championship/ic_result_arrow_up.webp' : 'assets/championship/ic_result_arrow_down.webp'}
          class="size-4"
        />
      </button>
      {isOpen.value &&
        options.map(({ text, value }) => (
          <button
            key={value}
            type="button"
            aria-pressed={result.value === value}
            class="pressable flex min-h-11 w-full items-center gap-4 px-4 text-start text-sm"
            onClick={() => {
              // Overwrites a victory or defeat chosen above, as there is just one result for each
              // report.
              result.value = value;
            }}
          >
            <span class="flex-1">{text}</span>
            <Mark isChosen={result.value === value} />
          </button>
        ))}
    </div>
  );
}

interface BoxProps {
  /**
   * Belongs to the report and not to the box, so a picture is still there when the box disappears
   * and comes back after a change of result.
   */
  picture: Signal<Screenshot>;
  title: PlainMessageKey;
  hint: string;
  /**
   * Shown faintly behind the hint until a picture is chosen; undefined leaves only the hint.
   */
  example: PictureName | undefined;
}

function ScreenshotBox({ picture, title, hint, example }: BoxProps) {
  const chosen = picture.value;
  // A file needs an object URL before it can be shown, while any other value is used as it is.
  // Each call makes a new URL for the same file, so it is remembered until another picture is
  // chosen.
  const address = useMemo(() => (chosen instanceof File ? URL.createObjectURL(chosen) : chosen), [chosen]);
  async function pick() {
    // Leaving the picker without a choice may give nothing at all, which is read as an empty list.
    // The picture chosen before then stays.
    const [file] = (await pickMedia({ max: 1 })) ?? [];
    if (file) picture.value = file;
  }
  return (
    <section class="flex shrink-0 flex-col gap-2">
      <div class="flex items-center justify-between gap-3">
        <h2 class="text-sm">{lookupMessage(title)}</h2>
        <button
          type="button"
          class="pressable touch-target flex shrink-0 items-center gap-1 font-semibold text-white/70 text-xs"
          onClick={() => openGame('mobile_legends')}
        >
          {lookupMessage('go')}
          <Picture name="assets/championship/ic_general_arrows_right.webp" class="size-3" />
        </button>
      </div>
      <button
        type="button"
        aria-label={lookupMessage(title)}
        class="pressable relative h-40 w-full overflow-hidden rounded-xl bg-white/10"
        onClick={() => void pick()}
      >
        {address ? (
          <NetworkImageView address={address} class="size-full" />
        ) : (
          <>
            {example && <Picture name={example} fit="cover" class="size-full opacity-30" />}
            <span class="absolute inset-0 flex flex-col items-center justify-center gap-2 px-4 text-center font-semibold text-xs">
              <Picture name="assets/my/game_orc_upload.webp" class="size-8" />
              {hint}
            </span>
          </>
        )}
      </button>
    </section>
  );
}
