import { lookupMessage } from '#l10n';

interface NewsHeadingProps {
  /** Where in the list one is */
  index: number;
  /** Where what the person has seen before begins; -1 when all is new */
  firstSeen: number;
}

/** In a list whose latest items are news: stands over the first of those, and over the first of all others. */
export function NewsHeading({ index, firstSeen }: NewsHeadingProps) {
  if (index !== 0 && index !== firstSeen) return null;
  const text = index === firstSeen ? 'ugc_interactive_section_title_earlier' : 'ugc_interactive_section_title_new';
  return <h2 class="px-4 pt-3 pb-1 text-ink-quiet text-xs">{lookupMessage(text)}</h2>;
}
