/*
 * Shows the form for a report and sends it with a reason, a description and optional screenshots.
 * The reasons live in a signal shared beyond the page, which is refreshed when the page opens,
 * while the person's own entries belong to this page alone. Submit joins those entries with the
 * target and kind from the page's parameters, and closes the page once the report is sent.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { FileTiles } from '#ui/media/FileTiles';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TextField } from '#ui/write/TextField';
import { LONGEST_DESCRIPTION, loadReportReasons, MOST_SCREENSHOTS, reportReasons, sendReport } from './report';

/** Tells those who look after Vemo about a person, a room, a post or a comment. */
export default function ReportPage({ parameters: { targetId = 0n, reportType = 'user' }, page }: PageProps<'myReport'>) {
  // Holds the catelog of the chosen reason. Empty means that nothing is chosen yet, which keeps
  // the submit button disabled.
  const reason = useSignal('');
  const description = useSignal('');
  const screenshots = useSignal<readonly File[]>([]);
  // Runs once for each opening. Reasons from an earlier opening show until the new ones arrive,
  // and stay if the call fails. The void matters: an effect may return only a cleanup function,
  // not a promise.
  useEffect(() => void loadReportReasons().catch(showRequestError), []);

  async function submit() {
    // The description is trimmed here just as in the button's condition, so a text of spaces alone
    // can not be sent. A page opened without parameters reports a user with target 0.
    const report = { kind: reportType, target: targetId, reason: reason.value, description: description.value.trim() };
    try {
      await runWithLoading(() => sendReport({ ...report, screenshots: screenshots.value }));
      // Reached only when the screenshots are uploaded and the report call has succeeded; an error
      // in either skips both the notice and the closing.
      showLocalizedToast('my_report_success');
      page.close();
    } catch (error) {
      showRequestError(error); // what was written stays for another try
    }
  }

  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('my_report')} />
      <div class="flex min-h-0 flex-1 flex-col overflow-y-auto px-4 pb-8">
        <p id="reasons" class="py-2 text-ink-quiet text-xs">
          {lookupMessage('my_report_hint')}
        </p>
        <div role="radiogroup" aria-labelledby="reasons" class="divide-y divide-divider border-divider border-b">
          {reportReasons.value.map(({ catelog, name }) => (
            // biome-ignore lint/a11y/useSemanticElements: a row with a mark of its own
            <button
              key={catelog}
              type="button"
              role="radio"
              aria-checked={catelog === reason.value}
              class="pressable flex min-h-13 w-full items-center gap-3 text-start font-bold text-sm"
              onClick={() => {
                // Keeps the key and not the entry itself, so that the mark stays on the right row
                // when a refreshed list brings new objects.
                reason.value = catelog;
              }}
            >
              <span class="line-clamp-2 flex-1">{name}</span>
              {catelog === reason.value ? (
                <Picture name="assets/channel/ic_choose_on.webp" class="size-4" />
              ) : (
                <Picture name="assets/my/ic_choose_off.webp" class="size-4 text-ink-faint" />
              )}
            </button>
          ))}
        </div>
        <h2 class="pt-5 pb-2 font-semibold text-sm">
          {lookupMessage('my_report_des_title')}
          <span class="text-danger"> *</span>
        </h2>
        <TextField
          value={description}
          label={lookupMessage('my_report_des_title')}
          hint={lookupMessage('my_report_des_hint')}
          lines={5}
          maxLength={LONGEST_DESCRIPTION}
          counter
        />
        <h2 class="pt-5 pb-2 font-semibold text-sm">{lookupMessage('my_report_select_screenshot_title')}</h2>
        <FileTiles files={screenshots} max={MOST_SCREENSHOTS} />
      </div>
      <div class="shrink-0 px-4 pt-2 pb-[max(12px,env(safe-area-inset-bottom))]">
        <CapsuleButton wide disabled={!reason.value || !description.value.trim()} onPress={submit}>
          {lookupMessage('my_feedback_submit_btn')}
        </CapsuleButton>
      </div>
    </div>
  );
}
