/*
 * Builds the menu that appears beside a message. entriesFor collects the actions from the
 * abilities listed in kinds, from whether the message is still local and from the viewer's place
 * in the group; showMessageMenu then draws them. Taking back a group message may need roles from
 * the server, so the list is put together asynchronously before anything is shown.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { currentUserId } from '#core/session';
import { fetchGroupRole, groups } from '#features/groups';
import { openShareSheet } from '#features/share';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { MemberRole } from '#proto/group/enums_pb';
import type { Payload, PayloadSchema } from '#proto/messenger/message_pb';
import { showRequestError } from '#ui/overlay';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import type { Conversation } from '../conversation/conversation';
import { saveSentPicture } from '../media/openPictures';
import { deleteGroupMessage, removeMessage } from '../sending/sending';
import { kinds } from '../store/kinds';
import { type ChatMessage, isGroupMessage, isMine } from '../store/message';
import { writtenText } from '../store/writtenText';

interface Entry {
  label: PlainMessageKey;
  run: () => unknown;
}

/** What goes on to others: the words or the thing itself, without what it answered or whom it called. */
function forwarded(payload: Payload | undefined): MessageInitShape<typeof PayloadSchema> | undefined {
  const { content } = payload ?? {};
  // Written words win: they go on as a fresh text message, which drops everything else the payload
  // held. Other contents pass unchanged if their kind allows it, and otherwise undefined keeps the
  // entry out of the menu.
  const text = writtenText(payload);
  if (text) return { content: { case: 'textMessage', value: { content: text } } };
  return content?.case && kinds[content.case].mayForward ? { content } : undefined;
}

/** What somebody wrote, or the news of the app */
function wordsOf(payload: Payload): string {
  const { content } = payload;
  if (content.case !== 'imageText') return writtenText(payload);
  // The localized text comes first, and the plain title stands in when it turns out empty.
  return formatIgnoringPound(content.value.localizableContent) || content.value.title;
}

/** Offers what can be done with a message, beside it. */
export async function showMessageMenu(chat: Conversation, message: ChatMessage, element: Element): Promise<void> {
  const entries = await entriesFor(chat, message).catch(showRequestError);
  // While the roles were being fetched the message may have left the page, and a popup needs an
  // element to stand beside. The check also covers a failed fetch, which leaves no entries.
  if (!entries?.length || !element.isConnected) return;
  showAnchoredPopup(
    element,
    <div class="-mx-1 flex max-w-70 flex-wrap justify-center">
      {entries.map(({ label, run }) => (
        <button key={label} type="button" class="pressable h-9 px-3 text-sm" onClick={run}>
          {lookupMessage(label)}
        </button>
      ))}
    </div>,
    { held: true, class: 'bg-deep text-white' },
  );
}

async function entriesFor(chat: Conversation, message: ChatMessage): Promise<Entry[]> {
  const { kind, isLocal } = message;
  const { isWritten, mayAnswer, mayDelete, mayWithdraw } = kinds[kind];
  // A local message has nothing to forward yet, and undefined removes that entry below.
  const payload = isLocal ? undefined : forwarded(message.payload);
  // Who only looks into a group, or has left it, changes nothing there.
  const isOutside = isGroupMessage(message) && !groups.peek().has(message.receiver.id);
  // Conditions that fail leave false or undefined in the list, which the filter at the end
  // removes; the order here is the order on screen. A local message can be deleted even by an
  // outsider, because only the other messages are subject to the group's limits.
  const entries: (Entry | false | undefined)[] = [
    isWritten && { label: 'channel_msg_clip', run: () => copyToClipboard(wordsOf(message.payload)) },
    mayAnswer &&
      !isLocal &&
      !isOutside && {
        label: 'im_message_ops_reply',
        run: () => chat.draft.setReferredMessage(message, { mention: isGroupMessage(message) }),
      },
    payload !== undefined && { label: 'im_message_forward', run: () => openShareSheet({ kind: 'message', payload }) },
    mayDelete && (isLocal || !isOutside) && { label: 'my_delete', run: () => removeMessage(message).catch(showRequestError) },
    kind === 'imageMessage' && { label: 'save_image', run: () => saveSentPicture(message) },
    mayWithdraw &&
      !isOutside &&
      (await keepsOrderOver(message)) && { label: 'withdraw_message', run: () => deleteGroupMessage(message).catch(showRequestError) },
  ];
  return entries.filter((entry) => !!entry);
}

/** The owner of a group may take back every message, its managers their own and those of ordinary members. */
async function keepsOrderOver(message: ChatMessage): Promise<boolean> {
  // Private messages and local ones are ruled out before any request is made.
  if (!isGroupMessage(message) || message.isLocal) return false;
  const roleOf = (uid: bigint) => fetchGroupRole(message.receiver.id, uid);
  const mine = await roleOf(currentUserId.peek());
  // Only a manager needs a closer look. Everybody else is decided here: true for the owner, false
  // for the rest.
  if (mine !== MemberRole.ROLE_MANAGER) return mine === MemberRole.ROLE_OWNER;
  // One's own message needs no second request. For another's, the sender's role is fetched, and a
  // message by the owner or a fellow manager gives false.
  return isMine(message) || (await roleOf(message.sender.id)) === MemberRole.ROLE_NORMAL;
}
