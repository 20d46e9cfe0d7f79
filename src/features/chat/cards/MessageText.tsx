import { parseMentions } from '#core/mentions';
import { openPage, pushRouteLink } from '#core/pages';
import { isOwnLink } from '#core/webLinks';
import { MentionedName } from '#features/people/MentionedName';
import { LinkedText } from '#features/web/LinkedText';
import { openOutside } from '#platform/openOutside';
import { HighlightText } from '#ui/tell/HighlightText';
import { followTeamLink } from './followTeamLink';

/** Opens a link of the app as its page, and any other outside: most sites refuse to be shown within another. */
export async function openLink(address: string): Promise<unknown> {
  if (/^https?:/i.test(address)) return isOwnLink(address) ? openPage('webview', { url: address }) : openOutside(address);
  return /channel_id=.*channel_source=|channel_source=.*channel_id=/.test(address) ? followTeamLink(address) : pushRouteLink(address);
}

interface MessageTextProps {
  text: string;
  /** Stands out wherever it occurs: what the person has searched for. */
  sought?: string | undefined;
  /** In a group, whose members the names belong to */
  groupId?: bigint;
  class?: string;
}

/** What somebody wrote, with the people and the places in it to tap. */
export function MessageText({ text, sought, groupId, class: className = '' }: MessageTextProps) {
  return (
    <p dir="auto" class={`wrap-anywhere whitespace-pre-wrap ${className}`}>
      {parseMentions(text).map((piece, index) => {
        if (typeof piece !== 'string') return <MentionedName key={index} mention={piece} groupId={groupId} />;
        return sought ? <HighlightText key={index} text={piece} keyword={sought} /> : <LinkedText key={index} text={piece} />;
      })}
    </p>
  );
}
