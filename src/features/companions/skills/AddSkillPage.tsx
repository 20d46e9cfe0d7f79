/*
 * Lets somebody fill in a new skill and saves it, then closes the page with `true` as its result.
 * One form object holds all the input; the sections edit it, and `save` is shared by the button
 * and by the guard against losing input.
 */
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { finishRecording } from '#features/chat/input/voiceRecorder';
import { lookupMessage } from '#l10n';
import { Fetched } from '#ui/lists/Fetched';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { SkillSections } from './SkillSections';
import { createSkillForm, keepFromLosing } from './skillForm';

/** Where somebody says what a game with them costs, and what speaks for them, before they are hired for it. */
export default function AddSkillPage({ parameters: { tagCollection = '' }, page }: PageProps<'ladderPlayers/skillDetail/editAdd'>) {
  // Made once per visit: a second form would start without what has been entered.
  const form = useMemo(() => createSkillForm(tagCollection, { isNew: true }), []);
  async function save() {
    // Who leaves the page can save, too, before it is there.
    if (!form.introduction.peek().trim()) return showLocalizedToast('flash_order_tile_remark_fill_text');
    // A voice recording has to be finished before the form is saved; if that doesn't succeed,
    // nothing is sent and the page stays.
    if (!(await finishRecording())) return;
    try {
      await runWithLoading(form.save);
      // Reached only when saving has succeeded. After an error the page stays open with the input,
      // ready for another try.
      page.close(true);
    } catch (error) {
      showRequestError(error);
    }
  }
  // `save` is handed over here as well, so it can't rely on the button being disabled and checks
  // the introduction itself.
  keepFromLosing(form, page, save);
  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={form.tags.value?.localizedName} />
      <div class="min-h-0 flex-1 overflow-y-auto">
        <Fetched fetch={form.load}>
          {() => (
            <div class="flex flex-col gap-2.5 px-4 py-2.5">
              <SkillSections form={form} scope={page.scope} />
            </div>
          )}
        </Fetched>
      </div>
      <footer class="bg-surface px-6 pt-3 pb-[max(20px,env(safe-area-inset-bottom))]">
        <CapsuleButton wide disabled={!form.introduction.value.trim()} onPress={save}>
          {lookupMessage('login_next')}
        </CapsuleButton>
      </footer>
    </div>
  );
}
