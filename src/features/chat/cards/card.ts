/*
 * Defines what a chat card receives, with the type of its value tied to the kind of content it
 * draws, and tells which word to highlight in a message.
 */
import type { ComponentType } from 'preact';
import type { Payload } from '#proto/messenger/message_pb';
import type { Conversation } from '../conversation/conversation';
import type { ChatMessage } from '../store/message';

type Content = Payload['content'];
export type ContentCase = NonNullable<Content['case']>;
/**
 * Picks the union member with this case, so CardProps<'audioMessage'> gives a value that has a
 * duration without any check.
 */
type ContentValue<Case extends ContentCase> = Extract<Content, { case: Case }>['value'];

export interface CardProps<Case extends ContentCase = ContentCase> {
  message: ChatMessage;
  value: ContentValue<Case>;
  /** The message is one's own. */
  mine: boolean;
  chat: Conversation;
}

export type Card<Case extends ContentCase = ContentCase> = ComponentType<CardProps<Case>>;

/** The word for which the person came to this message. */
export const soughtIn = ({ sought }: Conversation, { key }: ChatMessage): string | undefined =>
  sought.value?.key === key ? sought.value.keyword : undefined;
