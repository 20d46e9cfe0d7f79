import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import type { Scope } from '#core/scope';
import { VoiceField } from '#features/posts/VoiceField';
import { lookupMessage } from '#l10n';
import type { Section } from '#proto/core/tags/tags_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Chip } from '#ui/chips';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { TextField } from '#ui/TextField';
import { ThemedTopBar, TopBarAction } from '#ui/ThemedTopBar';
import { createSkillForm, type SkillForm } from './skillForm';

/** Where companions say what a skill of theirs costs, and what speaks for them. */
export default function SkillEditPage({ parameters, page }: PageProps<'ladderPlayers/skillDetail/editUpdate'>) {
  const { collectionId = '', nextCollectionId = '' } = parameters;
  const form = useMemo(() => createSkillForm(collectionId), []);
  const { tags, failure, isChanged, load } = form;
  useEffect(() => void load(), []);

  async function finish(action: () => Promise<unknown>) {
    try {
      await runWithLoading(action);
      page.close();
    } catch (error) {
      showRequestError(error);
    }
  }
  const save = () =>
    finish(async () => {
      await form.save();
      showLocalizedToast('ladder_players_save_success');
    });
  async function remove() {
    const sure = await showTwoButtonDialog({
      title: lookupMessage('ladder_players_skill_delete_title'),
      message: lookupMessage('ladder_players_skill_delete_hint'),
      danger: true,
    });
    if (sure) await finish(() => form.remove(nextCollectionId));
  }
  async function askToSave() {
    const wanted = await showTwoButtonDialog({
      title: lookupMessage('ladder_players_skill_edit_alert_title'),
      message: lookupMessage('ladder_players_skill_edit_alert_hint'),
      confirmLabel: lookupMessage('my_save'),
      cancelLabel: lookupMessage('ladder_players_skill_edit_alert_no'),
    });
    if (wanted) await save();
    else if (wanted === false) page.close();
  }
  page.mayLeave = () => {
    if (isChanged.peek()) void askToSave();
    return !isChanged.peek();
  };

  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar
        title={tags.value?.localizedName}
        actions={
          <TopBarAction onPress={save} disabled={!isChanged.value}>
            {lookupMessage('my_save')}
          </TopBarAction>
        }
      />
      {tags.value ? (
        <div class="flex min-h-0 flex-1 flex-col gap-2.5 overflow-y-auto px-4 py-2.5">
          {tags.value.sections.map((section) => (
            <FormSection key={section.id} section={section} form={form} scope={page.scope} />
          ))}
          <CapsuleButton wide look="danger" class="my-4 shrink-0" onPress={remove}>
            {lookupMessage('my_delete')}
          </CapsuleButton>
        </div>
      ) : failure.value ? (
        <NetworkErrorView error={failure.value} onRetry={load} class="my-auto" />
      ) : (
        <LoadingView class="my-auto" />
      )}
    </div>
  );
}

const titles: Readonly<Record<string, () => string>> = {
  price: () => lookupMessage('order_confirm_unit_price'),
  introduction: () => lookupMessage('ladder_players_skill_detail_introduction'),
  voice: () => lookupMessage('ladder_player_edit_voice_title'),
  buy_n: () => lookupMessage('ladder_order_config_buy_n_send', { n: 'N' }),
  call_price: () => `${lookupMessage('home_paid_voice_call_entrance_title')} (${lookupMessage('call_price', { n: 'N' })})`,
  win: () => `${lookupMessage('ladder_order_config_jamin_win')} (${lookupMessage('ladder_order_page_jamin_win')} ≤)`,
};

function FormSection({ section, form, scope }: { section: Section; form: SkillForm; scope: Scope }) {
  const { id: sectionId, localizedName, textInput, tagsSelectorInput, audioSelectorInput: kept } = section;
  const title = titles[sectionId]?.() ?? localizedName;
  return (
    <section class="flex flex-col items-start gap-3 rounded-card bg-surface p-4">
      <h2 class="font-semibold text-ink-quiet text-sm">{title}</h2>
      {tagsSelectorInput && (
        <div class="flex flex-wrap gap-2">
          {tagsSelectorInput.tags.map(({ id, localizedName: name, selected }) => (
            <Chip key={id} selected={selected} onPress={() => form.choose(sectionId, id)}>
              {name}
            </Chip>
          ))}
        </div>
      )}
      {textInput && (
        <TextField
          value={form.introduction}
          label={title}
          hint={lookupMessage('flash_order_tile_remark_fill_text')}
          lines={4}
          maxLength={textInput.config?.maxLength}
          counter
          class="w-full"
        />
      )}
      {kept && (
        <VoiceField
          scope={scope}
          voice={form.voice}
          kept={kept.url ? { address: kept.url, seconds: kept.recordedTime } : undefined}
          onRemoveKept={form.removeVoice}
          label="ladder_player_edit_voice_tips"
          shortestSeconds={kept.config?.minRecordingTime ?? 1}
          longestSeconds={kept.config?.maxRecordingTime || 60}
          tooShortText="im_record_too_short"
        />
      )}
    </section>
  );
}
