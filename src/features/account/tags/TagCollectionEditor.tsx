import { useSignal } from '@preact/signals';
import { pictureOfTag } from '#features/people/gamePictures';
import type { Section, TagCollection } from '#proto/core/tags/tags_pb';
import { Chip } from '#ui/chips';
import { showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TextField } from '#ui/TextField';
import { isTagDisabled, replaceSection, toggleTag } from './selection';
import { checkTextInput } from './validity';

interface TagCollectionEditorProps {
  collection: TagCollection;
  onChange: (collection: TagCollection) => void;
}

/** Lets people describe themselves for a game: tags to choose and short answers. */
export function TagCollectionEditor({ collection, onChange }: TagCollectionEditorProps) {
  return (
    <div class="flex flex-col gap-3">
      {collection.sections.map((section) => {
        const change = (next: Section) => onChange(replaceSection(collection, next));
        if (section.tagsSelectorInput?.tags.length)
          return <TagSection key={section.id} game={collection.id} section={section} onChange={change} />;
        return section.textInput ? <TextSection key={section.id} section={section} onChange={change} /> : null;
      })}
    </div>
  );
}

interface SectionProps {
  section: Section;
  onChange: (section: Section) => void;
}

function TagSection({ game, section, onChange }: SectionProps & { game: string }) {
  function tap(id: string) {
    const next = toggleTag(section, id);
    if (next) onChange(next);
    else showToast(section.localizedHint);
  }
  return (
    <fieldset>
      <legend class="flex min-h-9 items-center font-bold text-sm">{section.localizedName}</legend>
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

function TextSection({ section, onChange }: SectionProps) {
  const input = section.textInput!;
  const text = useSignal(input.value);
  function accept(entered: string) {
    const next = { ...input, value: entered };
    if (checkTextInput(next) === 'invalid') showToast(section.localizedHint);
    else onChange({ ...section, textInput: next });
    return entered;
  }
  return <TextField value={text} label={section.localizedName} showLabel limit={accept} />;
}
