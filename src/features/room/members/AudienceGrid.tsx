/*
 * Shows listeners in a small scrolling grid that grows in steps. An invisible last item reports
 * when it is seen, and drawMore then fetches if needed and raises the number drawn, which in turn
 * gives that item a new key, so that a fresh one watches for the next step.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { VisibilityWatch } from '#ui/tell/VisibilityWatch';
import { openUserCard } from '../card/openUserCard';
import { SeatEmoji } from '../emojis/SeatEmoji';
import type { Room } from '../room';

/**
 * In pixels, the same as the size-11 of the list item, so face and emoji cover it exactly.
 */
const FACE = 44;
/** So many are drawn each time somebody scrolls to the end. */
const STEP = 15;

/** Those who listen, below the seats, with the emojis that they send from there. */
export function AudienceGrid({ room }: { room: Room }) {
  const { listeners, hasMore, loadMore } = room.audience;
  const drawn = useSignal(STEP);
  // Entries that came without a member are dropped, so the counts below are of people who can be
  // drawn.
  const people = listeners.value.flatMap(({ member }) => member ?? []);
  async function drawMore() {
    // Fetches only when everybody known is drawn already: with 15 drawn of 40 the step to 30 needs
    // no request, with 45 drawn of 40 it does.
    if (drawn.peek() >= people.length) await loadMore();
    drawn.value += STEP;
  }
  if (!people.length) return null;
  return (
    <section aria-label={lookupMessage('audiences')} class="px-8 pb-2">
      <h2 class="pb-2 font-semibold text-xs">{lookupMessage('audiences')}</h2>
      <ul class="scrollbar-none grid max-h-28 grid-cols-5 [@media(height<700px)]:max-h-11 justify-items-center gap-y-3 overflow-y-auto overscroll-contain">
        {people.slice(0, drawn.value).map(({ uid, nickname }) => (
          <li key={uid} class="relative size-11">
            <button type="button" aria-label={nickname} class="pressable flex" onClick={() => void openUserCard(room, uid)}>
              <AvatarImage uid={uid} size={FACE} />
            </button>
            <SeatEmoji room={room} uid={uid} avatar={FACE} side={FACE} />
          </li>
        ))}
        {(drawn.value < people.length || hasMore.value) && (
          <li key={drawn.value} class="h-1">
            <VisibilityWatch onChange={(isSeen) => isSeen && void drawMore()}>{undefined}</VisibilityWatch>
          </li>
        )}
      </ul>
    </section>
  );
}
