/*
 * Shows the visitor figure on a profile and opens the visitor list when tapped. It draws from the
 * shared visitors signal, so pushes and resets there reach it by themselves.
 */
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { TapGuard } from '#ui/press/TapGuard';
import { RedDot } from '#ui/tell/badges';
import { followVisitors, visitors } from './visitors';

const MOST_FACES = 3;

/** How many have looked at one's own profile, or the faces of those who came since one last looked. Leads to all of them. */
export function VisitorsCount({ class: className }: { class: string }) {
  // followVisitors returns no cleanup: the following belongs to the session and outlives this
  // component, and mounting again in the same session asks for nothing.
  useEffect(followVisitors, []);
  const { count, fresh } = visitors.value;
  function open() {
    // Swaps the faces for the number at once; the service is told later, by markVisitorsRead.
    visitors.value = { count, fresh: [] };
    void openPage('myVisitors');
  }
  return (
    <TapGuard class={className} onTap={open}>
      {fresh.length ? (
        <span class="flex h-6 items-center">
          {fresh.slice(0, MOST_FACES).map((uid, place) => (
            <AvatarImage key={uid} uid={uid} size={24} class={`rounded-full ring-2 ring-surface ${place ? '-ms-1.5' : ''}`} />
          ))}
        </span>
      ) : (
        <span class="font-bold text-base">{count > 99 ? '99+' : count}</span>
      )}
      <span class="relative text-ink-quiet text-xs">
        {lookupMessage('my_visitors_profile_title')}
        {fresh.length > 0 && <RedDot size={8} class="absolute -inset-e-3 top-0" />}
      </span>
    </TapGuard>
  );
}
