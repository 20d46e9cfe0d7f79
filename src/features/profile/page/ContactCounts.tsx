/*
 * Lists three counts side by side, and on one's own profile makes them lead to the contacts page
 * and adds the visitors.
 */
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { GetUserCountsResp } from '#proto/friendship/follows_pb';
import { TapGuard } from '#ui/press/TapGuard';
import { VisitorsCount } from '../visitors/VisitorsCount';

interface ContactCountsProps {
  /**
   * While undefined, each number shows as a dash. A real 0 is kept, since only null and undefined
   * are replaced.
   */
  counts: Pick<GetUserCountsResp, 'friendsCount' | 'followingCount' | 'followerCount'> | undefined;
  isMine: boolean;
}

/** How many people somebody knows. One's own numbers lead to the lists; who has visited is nobody else's business. */
export function ContactCounts({ counts, isMine }: ContactCountsProps) {
  // The order carries meaning: the index of an entry is sent to the contacts page, so a tap on the
  // fans opens it with index 2. Reordering here needs the same change there.
  const numbers = [
    [lookupMessage('my_friends'), counts?.friendsCount],
    [lookupMessage('my_following'), counts?.followingCount],
    [lookupMessage('my_fans'), counts?.followerCount],
  ] as const;
  const look = 'flex min-h-11 flex-col items-center justify-center';
  return (
    // Beside each other as long as the reader's text size lets them
    <ul class="mt-3 grid grid-cols-[repeat(auto-fit,minmax(4.25rem,1fr))] text-center">
      {numbers.map(([label, count], index) => {
        // Shared by both forms, so a count looks alike whether or not it can be tapped.
        const content = (
          <>
            <span class="font-bold text-base">{count ?? '–'}</span>
            <span class="text-ink-quiet text-xs">{label}</span>
          </>
        );
        return (
          <li key={label}>
            {isMine ? (
              <TapGuard class={`${look} w-full`} onTap={() => openPage('contacts', { tabIndex: 0, index })}>
                {content}
              </TapGuard>
            ) : (
              <span class={look}>{content}</span>
            )}
          </li>
        );
      })}
      {isMine && (
        <li>
          <VisitorsCount class={`${look} w-full`} />
        </li>
      )}
    </ul>
  );
}
