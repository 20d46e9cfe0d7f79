/*
 * Draws up to three cards from the given tabs, each leading to a route or into a quick match.
 * Place decides the look: the first two show faces from the tab's groups, the third a fixed
 * picture. `Stars` keeps its own turn and timer, so a tick redraws the faces of one card and not
 * the whole row.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { pushRouteLink } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import { wantsStillness } from '#ui/motion';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';

/** Three cards that lead straight into a room: the stars of a stage, pairs, and what is celebrated. */
export function QuickMatchCards({ tabs }: { tabs: readonly TabInfo[] }) {
  // Keeps the place free, so that nothing moves when the cards come.
  if (!tabs.length) return <div class="mx-4 mb-2 aspect-[358/92]" />;
  return (
    <section aria-label={lookupMessage('home_fast_match')} class="grid grid-cols-3 gap-2 px-4 pb-2">
      {tabs.slice(0, 3).map((tab, place) => (
        <TapGuard
          key={tab.tabId}
          class="relative block aspect-[109/86] overflow-hidden rounded-card-small bg-white/10 text-white"
          onTap={async () => {
            // A tab with an address of its own goes there and skips matching. For the others the
            // matching code is imported on tap, so drawing the cards doesn't have to wait for it.
            if (tab.directOpenUrl) return pushRouteLink(tab.directOpenUrl);
            return (await import('../match/quickMatch')).quickMatch({ tabId: tab.tabId, title: tab.tabName, origin: 'partyTab' });
          }}
        >
          <span class="absolute inset-0">
            <NetworkImageView address={tab.homeCardMainBgUriV3} class="size-full" />
          </span>
          {place < 2 ? (
            <Stars
              groups={tab.avatarGroup.map(({ rankList }) => rankList)}
              seats={place === 0 ? podium : pair}
              everyMs={place === 0 ? 10_000 : 7000}
            />
          ) : (
            <Picture name="assets/home/home_activity_img.png" fit="cover" class="absolute inset-0 size-full" />
          )}
          <span class="absolute inset-x-0 top-0 h-10 bg-linear-to-b from-black/60 to-transparent" />
          <span class="absolute inset-x-1 top-1 truncate font-semibold text-[clamp(11px,3.4cqw,0.8125rem)] italic drop-shadow-sm rtl:not-italic">
            {tab.tabName}
          </span>
        </TapGuard>
      ))}
    </section>
  );
}

/** Where the faces of a group stand on a card: from the start and from the bottom, and how wide, in hundredths of the card. */
const podium = [
  { start: 33.5, width: 33, picture: 'assets/home/home_rank_top1_default.png' },
  { start: 4.5, width: 27.5, picture: 'assets/home/home_rank_top2_default.png' },
  { start: 68, width: 27.5, picture: 'assets/home/home_rank_top3_default.png' },
] as const;
/**
 * Seats are filled by index, so their order is that of the rank list. In `podium` the first
 * therefore stands in the middle, the second before it and the third after it. The two here are
 * symmetric: 17.5 free, a face up to 47, a gap up to 53, a face up to 82.5, and 17.5 free again.
 */
const pair = [
  { start: 17.5, width: 29.5, picture: 'assets/home/home_rank_top_default.png' },
  { start: 53, width: 29.5, picture: 'assets/home/home_rank_top_default.png' },
] as const;

/**
 * `groups` holds one list of user ids per group, best seat first. It may be empty or shorter than
 * `seats`; what is missing is filled with the default pictures.
 */
interface StarsProps {
  groups: readonly (readonly bigint[])[];
  seats: typeof podium | typeof pair;
  everyMs: number;
}

/** People of one group after the other. */
function Stars({ groups, seats, everyMs }: StarsProps) {
  // Only ever counts up; the remainder below turns it into a group. With three groups, turn 4
  // shows the group at index 1.
  const turn = useSignal(0);
  useEffect(() => {
    // A single group has nothing to change to, and whoever wants stillness keeps seeing the first
    // one.
    if (groups.length < 2 || wantsStillness()) return;
    const timer = setInterval(() => {
      turn.value++;
    }, everyMs);
    // The effect depends on the number of groups and not on `groups`, which is a new array at
    // every render of the cards and would restart the timer each time.
    return () => clearInterval(timer);
  }, [groups.length]);
  // With no groups, `turn % 0` would be NaN; `Math.max` makes the index 0 instead, which finds
  // nothing and falls back to an empty list.
  const people = groups[turn.value % Math.max(groups.length, 1)] ?? [];
  return (
    <>
      {seats.map(({ start, width, picture }, place) => {
        // Undefined when the group has fewer people than seats; the seat then shows its own
        // default picture.
        const uid = people[place];
        return (
          <span key={place} class="absolute bottom-[9%] aspect-square" style={{ insetInlineStart: `${start}%`, width: `${width}%` }}>
            {uid ? (
              <AvatarImage
                uid={uid}
                url={avatarUrl('user', uid, '', { size: 'small' })}
                size={0}
                class="rounded-full ring-1 ring-white"
                style={{ width: '100%', height: '100%' }}
              />
            ) : (
              <Picture name={picture} class="size-full" />
            )}
          </span>
        );
      })}
    </>
  );
}
