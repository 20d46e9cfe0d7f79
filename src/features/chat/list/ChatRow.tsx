/*
 * Draws one chat as a row and carries out what can be done with it: open, pin or delete. Holding
 * the row down and swiping it lead to the same two actions, built once for the action sheet and
 * once for the swipe. What the row shows depends on the kind of chat, which kindOf tells: a
 * person, a group or the app itself.
 */
import { openPage } from '#core/pages';
import { hasUnreadAnnouncement, markAnnouncementRead } from '#features/groups';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { SwipeRow } from '#ui/lists/SwipeRow';
import { showActionSheet, showLocalizedToast } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { useLongPress } from '#ui/press/longPress';
import { CountBadge, RedDot } from '#ui/tell/badges';
import { chatTimeText } from '../conversation/messageTime';
import { sparkFlag } from '../spark/missions';
import type { ChatInfo } from '../store/chats';
import { togglePinned } from '../store/chats';
import { MessageStatus } from '../store/message';
import { deleteConversation } from './actions';
import { MarkedFace } from './ChatFace';
import { ChatPreview } from './ChatPreview';
import { isGreeting, isMuted, kindOf, mayBePinned, peerIdOf, titleOf } from './chatList';
import { IntimacyIcon, PersonTitle } from './PersonTitle';

/**
 * The failure is caught here and told in a toast, so neither caller has to handle a rejection.
 */
const remove = (chat: ChatInfo) => deleteConversation(chat).catch(() => showLocalizedToast('message_failed_to_delete_toast'));
/**
 * The icon shows what a press will do, not how things stand: a pinned chat gets the one for
 * unpinning.
 */
const pinIcon = ({ isPinned }: ChatInfo): PictureName => (isPinned ? 'assets/im/un_stick.webp' : 'assets/im/stick.webp');

/**
 * The sheet is built from the chat as it was when the press began to count, so label and icon fit
 * that state.
 */
function offerActions(chat: ChatInfo) {
  const icon = 'size-5';
  const pin = {
    label: lookupMessage(chat.isPinned ? 'chat_list_unpin' : 'chat_list_pin'),
    icon: <Picture name={pinIcon(chat)} class={icon} />,
    action: () => togglePinned(chat),
  };
  const discard = {
    label: lookupMessage('my_delete'),
    icon: <Picture name="assets/group/ic_delete.webp" class={icon} />,
    danger: true,
    action: () => remove(chat),
  };
  // Deleting is offered for all rows, pinning just where mayBePinned allows it. The swipe actions
  // below follow the same rule, so change both together.
  void showActionSheet(mayBePinned(chat) ? [pin, discard] : [discard], { label: { text: titleOf(chat) } });
}

function open(chat: ChatInfo) {
  // Opening a group counts as having seen its announcement, which takes the announcement label off
  // the row.
  if (kindOf(chat) === PeerType.GROUP) markAnnouncementRead(peerIdOf(chat));
  // Official chats are opened without an origin, others as coming from the message tab. The spark
  // flag is looked up for persons alone, since it goes by a user's id.
  const isOfficial = kindOf(chat) === PeerType.SYSTEM;
  void openPage('chat', {
    session: chat.sessionId,
    name: titleOf(chat),
    from_function: isOfficial ? undefined : 'msg_tab',
    is_spark_user: kindOf(chat) === PeerType.USER ? sparkFlag(peerIdOf(chat)) : undefined,
  });
}

/** One conversation in the list of chats. Held down or swiped aside, it offers to be pinned or deleted. */
export function ChatRow({ chat }: { chat: ChatInfo }) {
  // The first handler belongs to holding down, the second to a plain tap. Swapped, a tap would
  // bring up the sheet.
  const press = useLongPress(
    () => offerActions(chat),
    () => open(chat),
  );
  // Needed for the announcement label, which also gives way as long as a mention is unread: with
  // atUnreadCount at 1 the row shows the "@" and no label.
  const isGroup = kindOf(chat) === PeerType.GROUP;
  // A draft hides the failure sign, because the preview line then speaks of the draft and not of
  // the message that failed.
  const hasFailed = chat.status === MessageStatus.failed && !chat.draft;
  // Unlike the sheet's entries these carry no label, just an icon.
  const pin = { icon: pinIcon(chat), onPress: () => togglePinned(chat) };
  // The const assertion keeps the path a literal type; as a plain string it wouldn't fit the
  // picture names.
  const discard = { icon: 'assets/group/ic_delete.webp', danger: true, onPress: () => remove(chat) } as const;
  return (
    <SwipeRow actions={mayBePinned(chat) ? [pin, discard] : [discard]}>
      <button
        type="button"
        class={`pressable relative flex min-h-18 w-full select-none items-center gap-3 px-4 py-2 text-start -outline-offset-2 active:bg-fill ${chat.isPinned ? 'bg-fill/60' : ''}`}
        {...press}
      >
        {kindOf(chat) === PeerType.USER && <IntimacyIcon uid={peerIdOf(chat)} />}
        <MarkedFace chat={chat} size={54} />
        <span class="relative flex min-w-0 flex-1 flex-col gap-1">
          <span class="flex items-center gap-3">
            <span class="flex min-w-0 flex-1 items-center gap-1">
              {kindOf(chat) === PeerType.SYSTEM && <Picture name="assets/home/img_official.png" class="size-4.5 shrink-0" />}
              {kindOf(chat) === PeerType.USER ? (
                <PersonTitle uid={peerIdOf(chat)} name={titleOf(chat)} />
              ) : (
                <span dir="auto" class="truncate font-semibold text-base">
                  {titleOf(chat)}
                </span>
              )}
            </span>
            <time class="shrink-0 text-2xs text-ink-quiet">{chatTimeText(chat.msgTime)}</time>
          </span>
          <span class="flex min-h-4.5 items-center gap-1">
            {hasFailed && <Picture name="assets/im/ico_im_error.webp" class="size-3 shrink-0" />}
            {chat.companionTag && (
              <span class="shrink-0 rounded-full bg-link px-1.5 text-white text-xs">
                {lookupMessage(chat.companionTag as PlainMessageKey)}
              </span>
            )}
            {!chat.atUnreadCount && isGroup && hasUnreadAnnouncement(peerIdOf(chat)) && (
              <span class="shrink-0 text-link text-xs">[{lookupMessage('group_announcement')}]</span>
            )}
            <ChatPreview chat={chat} />
            {chat.isPinned && <Picture name="assets/im/im_pin_icon.webp" class="size-5 shrink-0" />}
            <Unread chat={chat} />
          </span>
        </span>
      </button>
    </SwipeRow>
  );
}

/** How much is unread: a number, and for a mention an "@" before it. Silenced groups stay grey. */
function Unread({ chat }: { chat: ChatInfo }) {
  // Mentions and the total are judged separately, so the "@" can stand beside the number. The
  // exclamation mark in the class makes the grey important, so that it wins over another
  // background.
  const { unreadCount, atUnreadCount } = chat;
  // Greetings get a dot however many are unread, and nothing at zero. This comes first, so a
  // greeting never shows a number or an "@".
  if (isGreeting(chat)) return unreadCount > 0 ? <RedDot size={10} class="shrink-0" /> : null;
  return (
    <>
      {atUnreadCount > 0 && <Picture name="assets/im/ic_at.webp" class="size-4 shrink-0 text-danger" />}
      {unreadCount > 0 && <CountBadge count={unreadCount} class={`shrink-0 ${isMuted(chat) ? 'bg-ink-faint!' : ''}`} />}
    </>
  );
}
