/*
 * Opens a sheet with the friends, favourite rooms and followed people who are on, in three
 * sections of AttentionRow. It owns no data: title and content read the signals of the store
 * handed in, which the caller keeps up to date. Rows get the sheet's close function as onLeave, so
 * going somewhere closes the sheet first.
 */
import { useSignal } from '@preact/signals';
import { closeTopPage, openPage } from '#core/pages';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { AttentionRow } from './AttentionRow';
import type { Attention, WhoIsOn } from './whoIsOn';

/**
 * With 27 friends, a section shows 5, then 15, 25 and at last all 27; the button counts down 22,
 * 12, 2 and disappears.
 */
const [FIRST, STEP] = [5, 10];

/** Everybody whom one knows and who is here now, and the favourite rooms with people in them. */
export function openWhoIsOn(whoIsOn: WhoIsOn): Promise<void> {
  const { friends, rooms, followed } = whoIsOn;
  return showSheet((sheet) => <WhoIsOnSheet whoIsOn={whoIsOn} onLeave={sheet.close} />, {
    name: 'OnlineFriendsDialog',
    // People come and go while one looks.
    get title() {
      // A getter, so that the count is taken from the signals whenever the title is read; a plain
      // string would keep the number from the moment of opening.
      return lookupMessage('user_online_count', { count: friends.value.length + rooms.value.length + followed.value.length });
    },
    trailing: (
      <CompactIconButton
        label={lookupMessage('my_friends')}
        class="size-10"
        onPress={() => {
          // Close first, then open: the other way round, the contacts page could be the one on top
          // that gets closed.
          closeTopPage();
          void openPage('contacts', { tabIndex: 0, index: 0 });
        }}
      >
        <Picture name="assets/home/addressbook.webp" class="size-6" />
      </CompactIconButton>
    ),
  });
}

function WhoIsOnSheet({ whoIsOn: { friends, rooms, followed }, onLeave }: { whoIsOn: WhoIsOn; onLeave: () => void }) {
  if (!friends.value.length && !rooms.value.length && !followed.value.length) {
    return (
      <EmptyStateView
        picture="assets/default/empty_people.webp"
        class="min-h-75"
        text={lookupMessage('home_online_friend_empty')}
        action={lookupMessage('invite_friends')}
        onAction={() => {
          onLeave();
          void openPage('invite_friend');
        }}
      />
    );
  }
  return (
    <div class="pb-4">
      <Section title="friends" more entries={friends.value} onLeave={onLeave} />
      <Section title="favorite_room" more entries={rooms.value} onLeave={onLeave} />
      <Section title="following" entries={followed.value} onLeave={onLeave} />
    </div>
  );
}

interface SectionProps {
  title: PlainMessageKey;
  /** Shows a few first, and others when asked. */
  more?: boolean;
  entries: readonly Attention[];
  onLeave: () => void;
}

function Section({ title, more, entries, onLeave }: SectionProps) {
  // Without more, the limit is infinite: slice returns everything, others is negative and no
  // button is drawn.
  const shown = useSignal(more ? FIRST : Number.POSITIVE_INFINITY);
  // Comes after useSignal, as hooks have to run on every render. A section that empties loses its
  // heading but keeps how far it was opened.
  if (!entries.length) return null;
  const others = entries.length - shown.value;
  return (
    <section>
      <h3 class="flex min-h-9 items-center px-4 font-bold text-sm">{lookupMessage(title)}</h3>
      {entries.slice(0, shown.value).map((one) => (
        <AttentionRow key={String(one.id)} one={one} onLeave={onLeave} />
      ))}
      {others > 0 && (
        <button
          type="button"
          class="pressable mx-4 flex min-h-10 items-center gap-1 rounded-full bg-fill ps-3 pe-2 font-semibold text-accent text-xs"
          onClick={() => {
            shown.value += STEP;
          }}
        >
          {lookupMessage('more')} ({others})
          <Picture name="assets/home/general_arrows_right.webp" class="size-4" />
        </button>
      )}
    </section>
  );
}
