/*
 * Opens a sheet in which the signed-in person chooses, orders and saves their tags and their wish.
 * The sheet fetches the current collection first and then hands it to an editor object from
 * personality.ts, which holds all changes as signals. The components here only render those
 * signals and call the editor's methods. Nothing reaches the service until the save button is
 * pressed.
 */
import { useMemo } from 'preact/hooks';
import type { OpenPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import { Fetched } from '#ui/lists/Fetched';
import { SettingRow } from '#ui/lists/rows';
import { showActionSheet, showLocalizedToast, showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';
import { OrderedTags } from './OrderedTags';
import { createTagEditor, type TagEditor } from './personality';

/**
 * Counted in chosen tags: with 3 the hint is absent, with 4 it appears.
 */
const DRAG_HINT_FROM = 4;

/**
 * The answer is taken to hold a collection; the editor can't be built without one.
 */
const fetchMine = async () => (await unaryCall(Profile.method.getMyTags, { collectionId: 'personality' })).tagCollection!;

/** Lets people say what they are like, what they like, and whom they want to meet. */
export const editPersonality = (): Promise<void> =>
  showSheet(
    (sheet) => (
      <Fetched fetch={fetchMine} class="min-h-96">
        {(loaded) => <Editor loaded={loaded} sheet={sheet} />}
      </Fetched>
    ),
    { title: lookupMessage('my_tag'), name: 'personality_tags' },
  );

function Editor({ loaded, sheet }: { loaded: TagCollection; sheet: OpenPage<void> }) {
  // One editor must live as long as the loaded collection. Made anew on each render, it would
  // start from the loaded state again and lose what was chosen.
  const editor = useMemo(() => createTagEditor(loaded), [loaded]);
  const { chosen, max } = editor;
  const toggle = (id: string) => {
    // The editor refuses only when a tag would be added beyond a limit. Dropping a tag succeeds,
    // so the same function serves the remove buttons without a hint appearing.
    if (!editor.toggle(id)) showLocalizedToast('my_select_max_hint');
  };
  async function save() {
    // This covers both sending the tags and refreshing the profile. If either fails, the lines
    // below don't run: no success is told, and the sheet stays open with the choices in it.
    await editor.save();
    showLocalizedToast('ladder_players_save_success');
    sheet.close();
  }
  // Reading the signal here makes the chips follow each change, and the set answers for each chip
  // whether it is chosen.
  const ids = new Set(chosen.value.map(({ id }) => id));
  return (
    <>
      <div class="flex flex-col gap-4 px-4 pb-4">
        <Wish editor={editor} />
        <section aria-live="polite">
          <h3 class="font-bold text-base">{`${lookupMessage('my_selected')} ${chosen.value.length}/${max}`}</h3>
          {chosen.value.length >= DRAG_HINT_FROM && <p class="mt-1 text-2xs text-ink-quiet">{lookupMessage('my_dragHint')}</p>}
          <div class="mt-3 empty:hidden">
            {chosen.value.length > 0 && <OrderedTags tags={chosen.value} onMove={editor.move} onRemove={toggle} />}
          </div>
        </section>
        {editor.sections.value.map(({ id: sectionId, localizedName: title, tagsSelectorInput }) => (
          <fieldset key={sectionId}>
            <legend class="pb-2 font-bold text-sm">{title}</legend>
            <div class="flex flex-wrap gap-2">
              {tagsSelectorInput?.tags.map(({ id, localizedName }) => (
                <Chip key={id} look="accent" selected={ids.has(id)} onPress={() => toggle(id)}>
                  {localizedName}
                </Chip>
              ))}
            </div>
          </fieldset>
        ))}
      </div>
      <div class="sticky bottom-0 bg-surface px-4 pt-2 pb-4">
        <CapsuleButton wide disabled={!editor.hasChanges.value} onPress={save}>
          {lookupMessage('my_save')}
        </CapsuleButton>
      </div>
    </>
  );
}

function Wish({ editor }: { editor: TagEditor }) {
  const wishes = editor.wishes.value;
  const tags = wishes?.tagsSelectorInput?.tags ?? [];
  // Without wishes to choose from, the row is left out. Past this line the section is known to
  // exist, since its tags were found in it.
  if (!tags.length) return null;
  // A choice changes the editor's collection alone; like the other changes, it waits for the save
  // button.
  const choose = () =>
    showActionSheet(
      tags.map(({ id, localizedName }) => ({ label: localizedName, action: () => editor.wish(id) })),
      { title: lookupMessage('my_selectHint') },
    );
  return (
    <div class="shrink-0 overflow-hidden rounded-card-small bg-fill">
      <SettingRow title={wishes!.localizedName} value={tags.find(({ selected }) => selected)?.localizedName} onTap={choose} />
    </div>
  );
}
