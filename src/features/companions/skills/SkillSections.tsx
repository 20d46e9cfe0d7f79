/*
 * Builds the body of the skill editor from the sections that the loaded tags list, followed by a
 * card for pictures of play. FormSection renders whichever inputs a section carries: chips, a text
 * field or a voice recorder. What the user enters goes straight into the shared form, through
 * choose, textOf, voice and album, and saving is left to the page around it. The sample pictures
 * are offered only for skills that isPlayed accepts.
 */
import { openPage } from '#core/pages';
import type { Scope } from '#core/scope';
import { VoiceField } from '#features/posts/VoiceField';
import { AlbumTiles } from '#features/profile/album/AlbumTiles';
import { MOST_PHOTOS } from '#features/profile/album/album';
import { lookupMessage } from '#l10n';
import type { Section } from '#proto/core/tags/tags_pb';
import { showSheet } from '#ui/overlay';
import { Chip } from '#ui/press/chips';
import { TextField } from '#ui/write/TextField';
import { SamplePictures } from './SamplePictures';
import { Amount, isPlayed } from './skillFacts';
import type { SkillForm } from './skillForm';

/** All that a companion can say about a skill, and pictures of how they play. */
export const SkillSections = ({ form, scope }: { form: SkillForm; scope: Scope }) => (
  <>
    {form.tags.value?.sections.map((section) => (
      <FormSection key={section.id} section={section} form={form} scope={scope} />
    ))}
    <section class="flex flex-col gap-3 rounded-card bg-surface p-4">
      <h2 class="font-semibold text-ink-quiet text-sm">
        {lookupMessage('ladder_players_skill_detail_pic')} ({form.album.pictures.value.length}/{MOST_PHOTOS})
      </h2>
      {isPlayed(form.collectionId) && <SamplePictures />}
      <AlbumTiles album={form.album} />
    </section>
  </>
);

/**
 * Keyed by section id. The values are functions so that the texts are looked up at rendering, in
 * the language then in use, and not once when the module loads.
 */
const titles: Readonly<Record<string, () => string>> = {
  price: () => lookupMessage('order_confirm_unit_price'),
  introduction: () => lookupMessage('ladder_players_skill_detail_introduction'),
  greeting: () => lookupMessage('am_fix_translation_105'),
  greeting_away: () => lookupMessage('ladder_greeting_away'),
  voice: () => lookupMessage('ladder_player_edit_voice_title'),
  // The letter N takes the place of the number, because a title names no particular amount.
  buy_n: () => lookupMessage('ladder_order_config_buy_n_send', { n: 'N' }),
  call_price: () => `${lookupMessage('home_paid_voice_call_entrance_title')} (${lookupMessage('call_price', { n: 'N' })})`,
  win: () => `${lookupMessage('ladder_order_config_jamin_win')} (${lookupMessage('ladder_order_page_jamin_win')} ≤)`,
};

/** What a good introduction says, with examples. */
const explainVoice = () =>
  void showSheet(
    () => (
      <div class="flex flex-col gap-5 px-5 pb-10 text-sm">
        <p>{lookupMessage('ladder_introduction_content1')}</p>
        <p>{lookupMessage('ladder_introduction_content2')}</p>
        <p class="text-ink/70">{lookupMessage('ladder_introduction_content3')}</p>
        <p class="text-ink/70">{lookupMessage('ladder_introduction_content4')}</p>
        <p>{lookupMessage('ladder_introduction_content5')}</p>
      </div>
    ),
    { title: lookupMessage('ladder_introduction_title'), name: 'audio_introduction' },
  );

/**
 * The inputs are independent of each other, so a section may show several or none. The red star
 * marks the introduction as required, and only while the skill is new.
 */
function FormSection({ section, form, scope }: { section: Section; form: SkillForm; scope: Scope }) {
  // The section's id gets its own name because every tag below has an id too, and choose needs
  // both. The audio input holds the stored recording as well as the limits for a new one.
  const { id: sectionId, localizedName, textInput, tagsSelectorInput, audioSelectorInput: kept } = section;
  // A section without an entry in titles falls back on the name that came with it.
  const title = titles[sectionId]?.() ?? localizedName;
  // For the price section this is the short name of the selected tag, which must read as a number
  // since it is passed through Number below. It is false in other sections and undefined with
  // nothing selected; either way the line with the income is left out.
  const income = sectionId === 'price' && tagsSelectorInput?.tags.find(({ selected }) => selected)?.shortLocalizedName;
  // The link to the score page appears only if exactly one price can be chosen. An empty url means
  // no stored recording. The limits treat zero differently: a longest time of 0 falls back to 60
  // seconds, whereas a shortest time of 0 is kept and only a missing config gives 1.
  return (
    <section class="flex flex-col items-start gap-3 rounded-card bg-surface p-4">
      <h2 class="font-semibold text-ink-quiet text-sm">
        {title}
        {form.isNew && sectionId === 'introduction' && <span class="text-danger"> *</span>}
      </h2>
      {tagsSelectorInput && (
        <div class="flex flex-wrap gap-2">
          {tagsSelectorInput.tags.map(({ id, localizedName: name, selected }) => (
            <Chip key={id} selected={selected} onPress={() => form.choose(sectionId, id)}>
              {name}
            </Chip>
          ))}
        </div>
      )}
      {income && (
        <p class="flex items-center gap-1 text-ink-quiet text-xs">
          {lookupMessage('ladder_skill_price_item')} <Amount income value={Number(income)} class="text-xs" />
        </p>
      )}
      {sectionId === 'price' && tagsSelectorInput?.tags.length === 1 && (
        <button
          type="button"
          class="touch-target text-start font-semibold text-link text-xs"
          onClick={() => void openPage('ladderPlayers/center/score')}
        >
          {lookupMessage('ladder_price_from_gold')}
        </button>
      )}
      {textInput && (
        <TextField
          value={form.textOf(sectionId)}
          label={title}
          hint={lookupMessage('flash_order_tile_remark_fill_text')}
          lines={4}
          maxLength={textInput.config?.maxLength}
          counter
          class="w-full"
        />
      )}
      {kept && (
        <button type="button" class="touch-target text-start font-semibold text-link text-xs" onClick={explainVoice}>
          {lookupMessage('ladder_players_edit_audio_tips')}
        </button>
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
