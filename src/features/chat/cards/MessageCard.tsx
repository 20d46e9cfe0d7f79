import type { ComponentType } from 'preact';
import { mentionPlainText } from '#core/mentions';
import { lookupMessage } from '#l10n';
import type { ChatMessage, MessageKind } from '../store/message';

export interface CardProps {
  message: ChatMessage;
}

/** What shows each kind of message. A kind that isn't here says that it can't be shown. */
const cards: { readonly [Kind in MessageKind]?: ComponentType<CardProps> } = {
  textMessage: TextCard,
  atMessage: TextCard,
};

export function MessageCard({ message }: CardProps) {
  const Card = cards[message.kind] ?? UnsupportedCard;
  return <Card message={message} />;
}

function TextCard({ message: { payload } }: CardProps) {
  const { content } = payload;
  const text = content.case === 'textMessage' || content.case === 'atMessage' ? content.value.content : '';
  return <Bubble>{mentionPlainText(text)}</Bubble>;
}

const UnsupportedCard = () => <Bubble>{lookupMessage('im_not_support_message_simple')}</Bubble>;

const Bubble = ({ children }: { children: string }) => (
  <p dir="auto" class="wrap-anywhere whitespace-pre-wrap rounded-card bg-surface px-3 py-2 text-sm">
    {children}
  </p>
);
