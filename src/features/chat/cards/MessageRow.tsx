/*
 * Puts one message on the screen: `cardOf` gives the card and its look, and the look, the kind and
 * the sender decide the frame around it. A notice stands alone, an `imageTextV2` with a hidden
 * icon is centred, and the rest get the sender's face at their side, with a name above in a group
 * and the sending state next to one's own. The long press and the Enter key both lead to the same
 * menu, and their handlers are spread together on whichever frame offers it.
 */
import { memo } from 'preact/compat';
import { postEvent } from '#core/events';
import { openPage } from '#core/pages';
import { groupRoleOf } from '#features/groups';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { MemberRole } from '#proto/group/enums_pb';
import type { MessageUserTag } from '#proto/messenger/notices_pb';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { useLongPress } from '#ui/press/longPress';
import type { Conversation } from '../conversation/conversation';
import { MentionRequest } from '../conversation/draft';
import { resendMessage } from '../sending/sending';
import { kinds } from '../store/kinds';
import { type ChatMessage, isGroupMessage, isMine, MessageStatus } from '../store/message';
import { cardOf } from './MessageCard';
import { showMessageMenu } from './messageMenu';

interface MessageRowProps {
  /**
   * `memo` compares the props shallowly, so handing over the same object after changing it in
   * place doesn't by itself draw the row again.
   */
  message: ChatMessage;
  chat: Conversation;
}

/** One message beside the face of who sent it. A message that didn't change isn't drawn again. */
export const MessageRow = memo(({ message, chat }: MessageRowProps) => {
  const { look, view: Card } = cardOf(message);
  const mine = isMine(message);
  // Called before the returns below, although not each frame uses it: a hook has to run on every
  // drawing, in the same order.
  const hold = useLongPress((element) => void showMessageMenu(chat, message, element));
  /** The arrow keys lead here, see `moveByKeys`. */
  const byKeys = {
    role: 'group',
    tabIndex: -1,
    'data-message': true,
    onKeyDown(event: KeyboardEvent & { currentTarget: HTMLElement }) {
      // `byKeys` is spread after `hold` and so replaces its `onKeyDown`; without this call the
      // long press would never hear of a key.
      hold.onKeyDown();
      // An Enter that bubbles up from a link or button within the card has another target, and is
      // left to that control.
      if (event.key !== 'Enter' || event.target !== event.currentTarget) return;
      event.preventDefault(); // else it also presses what the menu begins with
      void showMessageMenu(chat, message, event.currentTarget);
    },
  } as const;
  // The `!` checks nothing at run time: the card drawn has to fit the content that the message
  // carries.
  const card = <Card message={message} value={message.payload.content.value!} mine={mine} chat={chat} />;
  // Only kinds that may be deleted get the menu and can take the focus; other notices are drawn
  // bare.
  if (look === 'notice')
    return kinds[message.kind].mayDelete ? (
      <div {...hold} {...byKeys}>
        {card}
      </div>
    ) : (
      card
    );
  const { hideSenderIcon, hideReceiverIcon } = message.payload;
  // Either flag is enough. The row then has no face, name, sending state or menu handlers.
  if (message.kind === 'imageTextV2' && (hideSenderIcon || hideReceiverIcon)) return <div class="flex justify-center py-3">{card}</div>;

  const isOthersInGroup = isGroupMessage(message) && !mine;
  return (
    <div class={`flex items-start px-4 py-3 ${mine ? 'flex-row-reverse' : ''}`}>
      <SenderFace message={message} mentions={isOthersInGroup} />
      <div class={`flex min-w-0 flex-1 flex-col gap-0.5 ${look === 'bubble' ? 'px-2' : 'px-6'} ${mine ? 'items-end' : 'items-start'}`}>
        {isOthersInGroup && <SenderName message={message} indented={look === 'bubble'} />}
        <div class={`flex max-w-full items-center ${mine ? 'flex-row-reverse' : ''}`}>
          <div {...hold} class="min-w-0 select-none rounded-chip [-webkit-touch-callout:none]" {...byKeys}>
            {card}
          </div>
          {mine && <SendingState message={message} />}
        </div>
      </div>
    </div>
  );
});

function SenderFace({ message: { sender, receiver }, mentions }: { message: ChatMessage; mentions: boolean }) {
  const { id: uid, name } = sender;
  // A group message has the group as its receiver, so this id is the group's. It stays undefined
  // in a private chat and for one's own messages.
  const groupId = mentions ? receiver.id : undefined;
  // Holding the face mentions the sender, a tap opens their page. Without a name there is nothing
  // to mention, so no hold handler is given.
  const press = useLongPress(
    mentions && name ? () => postEvent(MentionRequest, { uid, name }) : undefined,
    () => void openPage('myHome', { uid, name, groupId }),
  );
  return (
    <button type="button" aria-label={name} class="pressable touch-target shrink-0" {...press}>
      <UserAvatar uid={uid} size={36} />
    </button>
  );
}

const roleMarks: { readonly [Role in MemberRole]?: PictureName } = {
  [MemberRole.ROLE_OWNER]: 'assets/channel/ico_room_homeowners.webp',
  [MemberRole.ROLE_MANAGER]: 'assets/channel/ico_room_admin.webp',
};

function SenderName({ message: { sender, receiver, payload }, indented }: { message: ChatMessage; indented: boolean }) {
  // `receiver.id` is the group here, as the row draws names only in groups. Roles without an entry
  // in `roleMarks` give undefined and show no mark.
  const mark = roleMarks[groupRoleOf(receiver.id, sender.id).value];
  return (
    <p class={`flex h-5 max-w-full items-center gap-0.5 overflow-hidden text-ink-quiet text-xs ${indented ? 'ps-2' : ''}`}>
      {mark && <Picture name={mark} class="size-2 shrink-0" />}
      <span dir="auto" class="truncate">
        {sender.name || lookupMessage('account_deleted_name')}
      </span>
      {payload.messageUserTags.map((tag, index) => (
        <UserTag key={index} tag={tag} />
      ))}
    </p>
  );
}

const UserTag = ({ tag: { iconUrl, text, aiCert } }: { tag: MessageUserTag }) => (
  <span
    class={`flex shrink-0 items-center gap-0.5 rounded-full py-0.5 pe-1.5 font-semibold text-2xs leading-3 ${iconUrl ? 'ps-0.75' : 'ps-1.5'} ${aiCert ? 'bg-golden text-deep' : 'bg-divider'}`}
  >
    <NetworkImageView address={iconUrl} class="size-3" />
    {formatIgnoringPound(text)}
  </span>
);

/** Whether one's own message is on its way or has failed; a tap sends it again. */
function SendingState({ message }: { message: ChatMessage }) {
  if (message.status === MessageStatus.sending) {
    return (
      <span class="grid size-8 shrink-0 place-items-center text-ink-faint">
        <LoadingMark size={16} class="animate-appear-late" />
      </span>
    );
  }
  // Past this line only a failed message is left, so the button below needs no check of its own;
  // any other status draws nothing.
  if (message.status !== MessageStatus.failed) return null;
  return (
    <button
      type="button"
      aria-label={lookupMessage('channel_chat_message_at_not_send')}
      class="pressable touch-target mx-2 grid size-8 shrink-0 place-items-center"
      onClick={() => void resendMessage(message)}
    >
      <Picture name="assets/im/ico_im_error.webp" class="size-4.5" />
    </button>
  );
}
