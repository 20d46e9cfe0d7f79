/*
 * Edits three texts of a room: its topic, its welcome and its name. Each function opens an edit
 * sheet with the current text, sends the result through `updateRoom` and tells the person how it
 * went. They differ in what an empty text means, and the topic can also be merely read.
 */
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { showValueEditSheet } from '#ui/write/ValueEditSheet';
import type { Room } from '../room';
import { updateRoom } from '../settings/updateRoom';

/**
 * Failures are shown here and not passed on, so whoever awaits this can't tell them from success.
 */
const save = (change: Promise<unknown>) => change.then(() => showLocalizedToast('channel_setting_success_toast')).catch(showRequestError);

/** What the room is about: those who look after it can change it, everybody else reads it. */
export async function openRoomDescription({ id, info, roles }: Room): Promise<void> {
  const title = lookupMessage('channel_topic_title');
  const value = info.topic.peek();
  // Anybody who doesn't manage the room ends in this branch and gets the topic, or a line saying
  // that there is none.
  if (!roles.isManager.peek()) {
    const text = value ? (
      <p class="whitespace-pre-wrap px-4 pb-8 text-sm">{value}</p>
    ) : (
      <p class="px-4 pt-4 pb-12 text-center text-ink-quiet text-sm">{lookupMessage('channel_topic_un_setting_normal')}</p>
    );
    await showSheet(() => text, { title, inRoom: true });
    return;
  }
  const hint = lookupMessage('channel_topic_title_hinttext');
  const topic = await showValueEditSheet({ title, hint, value, kind: 'text', lines: 4, maxLength: 200, mayBeEmpty: true, inRoom: true });
  // Undefined means that the sheet gave no text. An empty text is a different answer: it gets its
  // own toast below and isn't sent.
  if (topic === undefined) return;
  if (!topic) return showLocalizedToast('channel_topic_content_empty_toast');
  // The same text goes into both fields.
  await updateRoom(id, { topic, topicContent: topic })
    .then(() => showLocalizedToast('ladder_players_save_success'))
    .catch(showRequestError);
}

/** The first words that everybody reads who comes in. */
export async function editWelcome({ id, info }: Room): Promise<void> {
  const welcomeMessage = await showValueEditSheet({
    title: lookupMessage('channel_setting_welcome_msg'),
    hint: lookupMessage('channel_msg_default_welcome'),
    value: info.welcome.peek(),
    kind: 'text',
    lines: 4,
    maxLength: 50,
    mayBeEmpty: true,
    inRoom: true,
  });
  if (welcomeMessage === undefined) return;
  await save(
    updateRoom(id, { welcomeMessage }).then(() => {
      // Set after the service has accepted the change, so a refused welcome never shows up
      // locally. An empty one is saved like any other.
      info.welcome.value = welcomeMessage;
    }),
  );
}

export async function editRoomName({ id, info }: Room): Promise<void> {
  const title = lookupMessage('channel_setting_dialog_title_name');
  const hint = lookupMessage('enter_channel_name_tips');
  const name = await showValueEditSheet({ title, hint, value: info.name.peek(), kind: 'text', maxLength: 24, inRoom: true });
  // No text and an empty text both leave the name as it is.
  if (name) await save(updateRoom(id, { name }));
}
