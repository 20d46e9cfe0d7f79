import { mentionPlainText, parseMentions } from '#core/mentions';
import { lookupMessage } from '#l10n';
import { showActionSheet } from '#ui/overlay';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';
import { copyToClipboard } from './clipboard';
import type { CardProps } from './MessageCard';
import { MessageRow } from './MessageRow';

export const offerCopy = (text: string) => () =>
  void showActionSheet([{ label: lookupMessage('channel_msg_clip'), action: () => copyToClipboard(text) }], { inRoom: true });

export const TextCard = ({ room, line, value: { message } }: CardProps<'text'>) => (
  <MessageRow room={room} sender={line.sender} role={line.role} onLongPress={offerCopy(message)}>
    <MentionText room={room} text={message} />
  </MessageRow>
);

export const MentionCard = ({ room, line, value: { message } }: CardProps<'atText'>) => (
  <MessageRow room={room} sender={line.sender} role={line.role} onLongPress={offerCopy(mentionPlainText(message))}>
    <MentionText room={room} text={message} />
  </MessageRow>
);

/** A text with the names in it: a tap on one shows who it is. */
export const MentionText = ({ room, text }: { room: Room; text: string }) => (
  <p dir="auto" class="whitespace-pre-wrap break-words text-sm text-white">
    {parseMentions(text).map((piece) =>
      typeof piece === 'string' ? (
        piece
      ) : (
        <button key={piece.source} type="button" class="pressable text-[#2BE187]" onClick={() => void openUserCard(room, piece.uid)}>
          {piece.shown}
        </button>
      ),
    )}
  </p>
);
