/*
 * Draws a reply as a bubble with the quoted message above the answer. The quote and the label of
 * its jump button share `quotedText`, so both tell the same about a message that was withdrawn or
 * deleted. `Quote` can also be used without the bubble, and then leaves names and links as plain
 * text.
 */
import type { ComponentChildren } from 'preact';
import { currentUserId } from '#core/session';
import { myUserInfo } from '#features/account';
import { lookupMessage } from '#l10n';
import { MessageStatus, type Payload } from '#proto/messenger/message_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { lastMessageText } from '../store/lastMessageText';
import { isGroupMessage } from '../store/message';
import { writtenText } from '../store/writtenText';
import { Bubble } from './Bubble';
import { type CardProps, soughtIn } from './card';
import { MessageText } from './MessageText';

/** An answer below what it answers. A tap on the quote leads to the message. */
export function ReplyCard({ message, mine, chat, value: { originMessage, replyPayload } }: CardProps<'replyMessage'>) {
  const content = replyPayload?.content;
  // Kept in a constant that also narrows the type, so `content.value.content` can be read below. A
  // missing payload makes it false and ends in the text for unsupported messages.
  const isText = content?.case === 'textMessage' || content?.case === 'atMessage';
  // The jump button lies under the quote as its sibling, since buttons can't be nested; the quote
  // lets taps through except on its names and links. If the first jump yields nothing truthy, the
  // second leads back to this reply.
  return (
    <Bubble mine={mine} own="green" class="max-w-55 px-4 py-2">
      {originMessage && (
        <div class="relative isolate mb-1 flex w-full text-start">
          <button
            type="button"
            aria-label={quotedText(originMessage.payload, originMessage.messageStatus)}
            class="pressable absolute inset-0"
            onClick={async () => (await chat.jumpTo(originMessage.messageId)) || chat.jumpTo(message.serverId)}
          />
          <Quote message={originMessage} groupId={isGroupMessage(message) ? message.receiver.id : undefined} canBeTapped />
        </div>
      )}
      {isText ? (
        <MessageText
          text={content.value.content}
          sought={soughtIn(chat, message)}
          groupId={isGroupMessage(message) ? message.receiver.id : undefined}
        />
      ) : (
        <p>{lookupMessage('im_not_support_message_simple')}</p>
      )}
    </Bubble>
  );
}

interface QuotedMessage {
  payload?: Payload;
  messageStatus?: MessageStatus;
  sender?: { id: bigint; name: string };
}

interface QuoteProps {
  message: QuotedMessage;
  groupId?: bigint | undefined;
  /** Names and links in it lead somewhere of their own. */
  canBeTapped?: boolean;
}

/** Which message is meant: who wrote it, and how it begins. */
export function Quote({ message, groupId, canBeTapped }: QuoteProps) {
  const { payload, messageStatus, sender } = message;
  const content = payload?.content;
  // A missing sender never counts as oneself; the name line then stays empty.
  const isMine = sender !== undefined && sender.id === currentUserId.value;
  // An empty string stands for no picture, both for other kinds and when neither address is set.
  const picture = content?.case === 'imageMessage' ? content.value.thumbnailUrl || content.value.originalImageUrl : '';
  return (
    <span class={`flex min-w-0 items-center gap-1.5 text-ink-quiet ${canBeTapped ? 'pointer-events-none relative' : ''}`}>
      <span class="h-8 w-0.5 shrink-0 bg-ink-quiet" />
      {picture && <NetworkImageView address={picture} class="size-8 shrink-0 rounded-sm" />}
      <span class="min-w-0">
        <QuoteLine class="font-semibold text-xs">{isMine ? myUserInfo.value?.nickname : sender?.name}</QuoteLine>
        {canBeTapped && !messageStatus && (content?.case === 'textMessage' || content?.case === 'atMessage') ? (
          <MessageText
            text={content.value.content}
            groupId={groupId}
            class="pointer-events-none line-clamp-2 text-2xs [&_:is(a,button)]:pointer-events-auto"
          />
        ) : (
          <QuoteLine class={`text-2xs ${messageStatus ? 'italic' : ''}`}>{quotedText(payload, messageStatus)}</QuoteLine>
        )}
      </span>
    </span>
  );
}

/**
 * Each line finds its own writing direction, so a name in one script doesn't turn the text below
 * it.
 */
const QuoteLine = ({ class: className, children }: { class: string; children: ComponentChildren }) => (
  <span dir="auto" class={`block truncate ${className}`}>
    {children}
  </span>
);

/**
 * The status comes first, so that the words of a withdrawn or deleted message aren't shown. After
 * that the first text that isn't empty wins, and without a payload only the last one is left.
 */
function quotedText(payload: Payload | undefined, status?: MessageStatus): string {
  if (status === MessageStatus.MESSAGE_STATUS_WITHDRAW) return lookupMessage('im_message_had_bean_withdrew');
  if (status === MessageStatus.MESSAGE_STATUS_DELETE) return lookupMessage('im_message_had_bean_deleted');
  return writtenText(payload) || (payload && lastMessageText(payload)) || lookupMessage('im_not_support_message_simple');
}
