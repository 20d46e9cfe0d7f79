import { useSignal } from '@preact/signals';
import { pictureOfTag } from '#features/people/gamePictures';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { type Section, type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import { Chip } from '#ui/chips';
import { showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TextField } from '#ui/TextField';
import { isTagDisabled, replaceSection, toggleTag } from './selection';
import { checkTextInput } from './validity';

interface TagCollectionEditorProps {
  collection: TagCollection;
  onChange: (collection: TagCollection) => void;
  /** Sections without an answer that is needed, once the person has tried to go on. */
  missing?: readonly string[];
}

/** Lets people describe themselves for a game: tags to choose and short answers. */
export function TagCollectionEditor({ collection, onChange, missing = [] }: TagCollectionEditorProps) {
  return (
    <div class="flex flex-col gap-3">
      {collection.sections.map((section) => {
        const shared = {
          game: collection.id,
          section,
          onChange: (next: Section) => onChange(replaceSection(collection, next)),
          isMissing: missing.includes(section.id),
        };
        if (section.tagsSelectorInput?.tags.length) return <TagSection key={section.id} {...shared} />;
        return section.textInput ? <TextSection key={section.id} {...shared} /> : null;
      })}
    </div>
  );
}

interface SectionProps {
  game: string;
  section: Section;
  isMissing: boolean;
  onChange: (section: Section) => void;
}

function TagSection({ game, section, onChange, isMissing }: SectionProps) {
  function tap(id: string) {
    const next = toggleTag(section, id);
    if (next) onChange(next);
    else showToast(section.localizedHint);
  }
  return (
    <fieldset>
      <legend class="flex min-h-9 items-center gap-2 font-bold text-sm">
        {section.localizedName}
        {isMissing && <span class="font-normal text-danger text-xs">{lookupMessage('game_card_tile_validate_input_error')}</span>}
      </legend>
      <div class="flex flex-wrap gap-2">
        {section.tagsSelectorInput?.tags.map((tag) => {
          const picture = pictureOfTag(game, section, tag);
          return (
            <Chip
              key={tag.id}
              look="accent"
              icon={picture && <Picture name={picture} class="-ms-1.5 size-5 shrink-0" />}
              selected={tag.selected}
              disabled={isTagDisabled(section, tag)}
              onPress={() => tap(tag.id)}
            >
              {tag.localizedName}
            </Chip>
          );
        })}
      </div>
    </fieldset>
  );
}

/** Where a game shows the number by which others find somebody */
const whereIdStands: Readonly<Record<string, PlainMessageKey>> = {
  mobile_legends: 'game_info_create_game_id_edit_tips_for_MLBB',
  free_fire: 'game_info_create_game_id_edit_tips_for_FF',
};

function TextSection({ game, section, onChange, isMissing }: SectionProps) {
  const input = section.textInput!;
  const text = useSignal(input.value);
  const { maxLength = 0 } = input.config ?? {};
  function accept(entered: string) {
    const kept = maxLength ? entered.slice(0, maxLength) : entered;
    if (kept !== entered) showToast(section.localizedHint);
    onChange({ ...section, textInput: { ...input, value: kept } });
    return kept;
  }
  const error = isMissing
    ? checkTextInput(input) === 'invalid'
      ? section.localizedHint
      : lookupMessage('game_card_tile_validate_input_error')
    : undefined;
  const place = section.wellKnownType === WellKnownType.GAME_ID ? whereIdStands[game] : undefined;
  return (
    <div>
      <TextField value={text} label={section.localizedName} showLabel limit={accept} error={error} />
      {place && <p class="mt-1.5 text-ink-quiet text-xs">{lookupMessage(place)}</p>}
    </div>
  );
}
