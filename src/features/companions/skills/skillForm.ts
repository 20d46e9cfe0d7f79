/*
 * Holds the state of a form in which a companion edits one skill, and sends it to the service.
 * load fetches the tags and the album, and keep makes the result the baseline against which
 * isChanged compares. Choices replace the tags with edited copies, while texts and a new voice
 * clip wait in signals of their own until save merges them in. load has to succeed before choose,
 * removeVoice or save, since they copy the loaded tags. keepFromLosing connects isChanged with
 * leaving the page.
 */
import { clone } from '@bufbuild/protobuf';
import { batch, computed, type Signal, signal } from '@preact/signals';
import { sendFile } from '#core/files/upload';
import type { OpenPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import type { VoiceClip } from '#features/posts/attachments';
import { createAlbum } from '#features/profile/album/album';
import { lookupMessage } from '#l10n';
import { type Section, type TagCollection, TagCollectionSchema } from '#proto/core/tags/tags_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { showTwoButtonDialog } from '#ui/overlay';

/** What companions say about a skill of theirs, or one that they want to offer. The service decides what can be said. */
export function createSkillForm(collectionId: string, { isNew = false } = {}) {
  const album = createAlbum(collectionId);
  // The baseline: what was last loaded or saved. It must not be altered in place, since isChanged
  // compares against it.
  const saved = signal<TagCollection | undefined>(undefined);
  // The same object as saved until the first edit puts a copy here.
  const tags = signal<TagCollection | undefined>(undefined);
  const texts = new Map<string, Signal<string>>();
  // A clip that isn't uploaded yet; its presence alone counts as a change.
  const voice = signal<VoiceClip | undefined>(undefined);
  /** What stands in a section's field */
  function textOf(sectionId: string): Signal<string> {
    const known = texts.get(sectionId);
    if (known) return known;
    // Made on first request and then reused, so a field bound before loading shows the text that
    // keep writes later.
    const text = signal('');
    texts.set(sectionId, text);
    return text;
  }
  // Tags are compared by identity, so choosing another tag and then the old one again still counts
  // as a change. Texts are compared by value, so typing the old text again does not.
  const isChanged = computed(
    () =>
      tags.value !== saved.value ||
      voice.value !== undefined ||
      saved.value?.sections.some(({ id, textInput }) => textInput && textOf(id).value !== textInput.value) ||
      album.hasChanges.value,
  );

  function keep(given: TagCollection | undefined) {
    // Batched so that nobody who watches isChanged sees new tags beside old texts.
    batch(() => {
      saved.value = given;
      tags.value = given;
      for (const { id, textInput } of given?.sections ?? []) if (textInput) textOf(id).value = textInput.value;
      voice.value = undefined;
    });
  }

  async function fetchTags() {
    if (!isNew) return (await unaryCall(GameAccompany.method.getCompanionSkill, { collectionId }, { silent: true })).tags;
    // A new skill has no tags of its own yet, so its blank sections come from the configuration of
    // all skills. The result is undefined when the id isn't among them.
    const { tags: all } = await unaryCall(GameAccompany.method.getSkillConfig, {}, { silent: true });
    return all.find(({ id }) => id === collectionId);
  }

  async function load() {
    // Both run side by side, and if either fails keep isn't reached and the form stays as it was.
    const [given] = await Promise.all([fetchTags(), album.load()]);
    keep(given);
  }

  function edited(change: (section: Section) => void): TagCollection {
    // Copying leaves the baseline untouched and gives the signal a new object to announce. The
    // tags must be loaded by now.
    const next = clone(TagCollectionSchema, tags.peek()!);
    next.sections.forEach(change);
    return next;
  }

  /** Chooses one tag of a section, or takes the choice back where none is needed. */
  function choose(sectionId: string, tagId: string) {
    tags.value = edited(({ id, tagsSelectorInput }) => {
      if (id !== sectionId) return;
      const isNeeded = Boolean(tagsSelectorInput?.config?.minSelect);
      // At most the tapped tag stays selected in the section. Tapping a selected tag clears it
      // when minSelect is 0 or missing, and keeps it when minSelect is 1.
      for (const tag of tagsSelectorInput?.tags ?? []) tag.selected = tag.id === tagId && (isNeeded || !tag.selected);
    });
  }

  const withVoice = (url: string, recordedTime: number) =>
    edited(({ audioSelectorInput }) => audioSelectorInput && Object.assign(audioSelectorInput, { url, recordedTime }));
  function removeVoice() {
    tags.value = withVoice('', 0);
  }

  async function uploadVoice({ clip, seconds }: VoiceClip): Promise<TagCollection> {
    const upload = { case: 'uploadAudio', value: { suffix: clip.type, long: seconds } } as const;
    // The service names a place first, the clip is sent there, and the tags then refer to it by
    // objectKey, not by the upload address. A failed upload throws before the tags change.
    const [place] = (await unaryCall(GameAccompany.method.getUploadUrl, { upload })).uploadUrl;
    await sendFile(clip, place!.uploadUrl, { retries: 2 });
    return withVoice(place!.objectKey, seconds);
  }

  async function save(): Promise<void> {
    // The order matters: the voice and then the texts go into the tags, each step building on the
    // last, before the tags are sent.
    if (voice.peek()) tags.value = await uploadVoice(voice.peek()!);
    tags.value = edited(({ id, textInput }) => textInput && Object.assign(textInput, { value: textOf(id).peek().trim() }));
    await album.save();
    const value = { tags: tags.peek()! };
    if (isNew) await unaryCall(GameAccompany.method.createSkill, value);
    else await unaryCall(GameAccompany.method.updateSkill, { update: { case: 'updateTagCollection', value } });
    // Reached only when the service has accepted everything. After a failure the clip is still in
    // voice, and a further save uploads it again.
    keep(tags.peek());
  }

  async function remove(nextPrimaryCollectionId: string): Promise<void> {
    await unaryCall(GameAccompany.method.deleteSkill, { collectionId, nextPrimaryCollectionId });
    // Makes the present tags the baseline and drops unsaved texts and the clip, so that these
    // don't hold up whoever leaves after deleting.
    keep(tags.peek());
  }

  return {
    collectionId,
    isNew,
    tags,
    introduction: textOf('introduction'),
    textOf,
    album,
    voice,
    isChanged,
    load,
    choose,
    removeVoice,
    save,
    remove,
  };
}

export type SkillForm = ReturnType<typeof createSkillForm>;

/** Whoever leaves the page with changes is asked whether to keep them. */
export function keepFromLosing({ isChanged }: SkillForm, page: OpenPage, save: () => Promise<void>): void {
  async function ask() {
    const wanted = await showTwoButtonDialog({
      title: lookupMessage('ladder_players_skill_edit_alert_title'),
      message: lookupMessage('ladder_players_skill_edit_alert_hint'),
      confirmLabel: lookupMessage('my_save'),
      cancelLabel: lookupMessage('ladder_players_skill_edit_alert_no'),
    });
    // An answer that is neither true nor false leaves the page open with its changes.
    if (wanted) await save();
    else if (wanted === false) page.close();
  }
  // The answer has to be given at once, so leaving is refused while the dialog is still open; ask
  // closes the page later if the person gives the changes up.
  page.mayLeave = () => {
    if (isChanged.peek()) void ask();
    return !isChanged.peek();
  };
}
