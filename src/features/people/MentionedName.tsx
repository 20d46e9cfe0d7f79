/*
 * Draws a mention in the colour of links: the one for all members stays plain text, since no page
 * belongs to it, while a person's is a button that hands uid, name and group to `myHome`.
 */
import { ALL_MEMBERS_ID, type Mention } from '#core/mentions';
import { openPage } from '#core/pages';

/** Somebody named with "@": a tap opens their page. */
export function MentionedName({ mention, groupId }: { mention: Mention; groupId?: bigint | undefined }) {
  const { uid, name, shown } = mention;
  if (uid === ALL_MEMBERS_ID) return <bdi class="text-link">{shown}</bdi>;
  return (
    <button
      dir="auto"
      type="button"
      class="pressable relative inline text-link"
      onClick={() => void openPage('myHome', { uid, name, groupId })}
    >
      {shown}
    </button>
  );
}
