import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { LoadingMark } from '#ui/LoadingMark';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { resendMessage } from '../sending/sending';
import { type ChatMessage, MessageStatus } from '../store/message';
import { MessageCard } from './MessageCard';

/** One message beside the face of who sent it, on the side of who sent it. */
export function MessageRow({ message }: { message: ChatMessage }) {
  const { sender, receiver, status } = message;
  const mine = sender.id === currentUserId.value;
  return (
    <div class={`flex items-start gap-2 px-4 py-2 ${mine ? 'flex-row-reverse' : ''}`}>
      <AvatarImage uid={sender.id} size={40} />
      <div class={`flex min-w-0 max-w-[75%] flex-col gap-1 ${mine ? 'items-end' : 'items-start'}`}>
        {!mine && receiver.type === PeerType.GROUP && <span class="text-ink-quiet text-xs">{sender.name}</span>}
        <MessageCard message={message} />
      </div>
      {status === MessageStatus.sending && <LoadingMark size={16} class="self-center text-ink-faint" />}
      {status === MessageStatus.failed && (
        <button
          type="button"
          aria-label={lookupMessage('channel_chat_message_at_not_send')}
          class="pressable touch-target relative self-center"
          onClick={() => void resendMessage(message)}
        >
          <Picture name="assets/im/ico_im_error.webp" class="size-5" />
        </button>
      )}
    </div>
  );
}
