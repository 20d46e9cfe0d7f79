import type { WantedDefaultMessageTemplate as Template } from '#proto/friendship/wanted_posts_pb';
import { cardText, type OwnCard } from './ownCard';

/** One of the ways to say it, and another one than stands there now. */
export function pickTemplateText({ messageList }: Pick<Template, 'messageList'>, present: string): string {
  const others = messageList.filter((message) => message !== present);
  return others[Math.floor(Math.random() * others.length)] ?? present;
}

/** Begins an empty card with a proposal. */
export function fillEmptyCard(card: OwnCard, templates: readonly Template[]): void {
  const template = templates[Math.floor(Math.random() * templates.length)];
  if (template && !cardText(card)) card.text.value = pickTemplateText(template, '');
}
