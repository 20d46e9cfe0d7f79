/*
 * Lets a companion change, save or delete one skill. The state lives in the form from
 * createSkillForm: Fetched runs its load before the sections appear, and its isChanged enables the
 * save button. Saving and deleting both go through finish, which closes the page on success and
 * otherwise shows the error and leaves the input in place. keepFromLosing is given the same save
 * as the button.
 */
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { finishRecording } from '#features/chat/input/voiceRecorder';
import { lookupMessage } from '#l10n';
import { Fetched } from '#ui/lists/Fetched';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { SkillSections } from './SkillSections';
import { createSkillForm, keepFromLosing } from './skillForm';

/** Where companions say what a skill of theirs costs, and what speaks for them. */
export default function SkillEditPage({ parameters, page }: PageProps<'ladderPlayers/skillDetail/editUpdate'>) {
  const { collectionId = '', nextCollectionId = '' } = parameters;
  // The empty list keeps one form for the life of the page; a new one at each render would drop
  // what was typed.
  const form = useMemo(() => createSkillForm(collectionId), []);

  // The page closes only after the action has resolved; a rejection skips that line.
  async function finish(action: () => Promise<unknown>) {
    try {
      await runWithLoading(action);
      page.close();
    } catch (error) {
      showRequestError(error);
    }
  }
  async function save() {
    // Comes before the form is read, so that a recording still under way can be part of it. A
    // falsy answer abandons the save and the page stays open.
    if (!(await finishRecording())) return;
    await finish(async () => {
      await form.save();
      showLocalizedToast('ladder_players_save_success');
    });
  }
  async function remove() {
    const sure = await showTwoButtonDialog({
      title: lookupMessage('ladder_players_skill_delete_title'),
      message: (
        <>
          <p>{lookupMessage('ladder_players_skill_delete_orders')}</p>
          <p class="mt-2">{lookupMessage('ladder_players_skill_delete_hint')}</p>
        </>
      ),
      danger: true,
    });
    if (sure) await finish(() => form.remove(nextCollectionId));
  }
  keepFromLosing(form, page, save);

  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar
        title={form.tags.value?.localizedName}
        actions={
          <TopBarAction onPress={save} disabled={!form.isChanged.value}>
            {lookupMessage('my_save')}
          </TopBarAction>
        }
      />
      <Fetched fetch={form.load} class="my-auto">
        {() => (
          <div class="flex min-h-0 flex-1 flex-col gap-2.5 overflow-y-auto px-4 py-2.5">
            <SkillSections form={form} scope={page.scope} />
            <CapsuleButton wide look="danger" class="my-4 shrink-0" onPress={remove}>
              {lookupMessage('my_delete')}
            </CapsuleButton>
          </div>
        )}
      </Fetched>
    </div>
  );
}
