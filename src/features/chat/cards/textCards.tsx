/*
 * Draws the bubbles for texts, mentions and the two kinds of message the service words itself.
 * Texts and mentions go to MessageText along with what is being sought in the chat; the service's
 * messages are first turned into a string or markup by the l10n helpers. Links handled here open
 * through openLink, whose promise nobody waits for.
 */
import { formatIgnoringPound, markupOf } from '#l10n/serverText';
import { MarkupView } from '#ui/markup/MarkupView';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { isGroupMessage } from '../store/message';
import { Bubble } from './Bubble';
import { type CardProps, soughtIn } from './card';
import { MessageText, openLink } from './MessageText';

/** A text; one that came with a link shows where it leads above it. */
export function TextCard({ message, mine, chat, value: { content, reference } }: CardProps<'textMessage'>) {
  const sought = soughtIn(chat, message);
  // Only a received message gets the link panel: one's own text, or a reference without linkText,
  // ends in the plain bubble, so reference surely exists below.
  if (mine || !reference?.linkText)
    return (
      <Bubble mine={mine}>
        <MessageText text={content} sought={sought} />
      </Bubble>
    );
  const { link, linkText, imageUrl } = reference;
  return (
    <Bubble mine={mine} class="max-w-60 p-2">
      <button
        type="button"
        class="pressable mb-1 flex w-full items-center gap-1 rounded-sm bg-divider p-2 text-start"
        onClick={() => void openLink(link)}
      >
        <span class="min-w-0 flex-1">{linkText}</span>
        <NetworkImageView address={imageUrl} class="size-8 shrink-0 rounded-sm" />
      </button>
      <MessageText text={content} sought={sought} />
    </Bubble>
  );
}

/**
 * In a conversation of two groupId stays undefined, since the receiver's id is then no group's.
 */
export const MentionCard = ({ message, mine, chat, value }: CardProps<'atMessage'>) => (
  <Bubble mine={mine} own="green">
    <MessageText
      text={value.content}
      sought={soughtIn(chat, message)}
      groupId={isGroupMessage(message) ? message.receiver.id : undefined}
    />
  </Bubble>
);

/** A text of the service in the reader's language. */
export const ServiceTextCard = ({ mine, value }: CardProps<'localizableMessage'>) => (
  <Bubble mine={mine}>
    <p dir="auto" class="wrap-anywhere whitespace-pre-wrap">
      {formatIgnoringPound(value)}
    </p>
  </Bubble>
);

export const ServiceMarkupCard = ({ mine, value }: CardProps<'localizableHtmlMessage'>) => (
  <Bubble mine={mine}>
    <MarkupView html={markupOf(value)} onLinkTap={(address) => void openLink(address)} />
  </Bubble>
);
