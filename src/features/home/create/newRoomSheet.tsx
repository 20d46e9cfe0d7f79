/*
 * Shows the kinds of rooms in a sheet and makes a room from the one that is tapped.
 * createRoomBySheet uses a new form merely to load the list and to follow its state, from loading
 * to failed or ready. RoomTypes then shows one set at a time, and a tap goes to createOwnRoom,
 * whose number closes the sheet and becomes the result. The room isn't entered here; that is up to
 * the caller.
 */
import { useSignal } from '@preact/signals';
import type { OpenPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import type { TabSet } from '#proto/topic_channel/tabs_pb';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { createRoomForm } from './form';
import { createOwnRoom } from './ownRoom';
import { RoomTypeCards } from './RoomTypes';

/** Lets the person open an own room with one tap on what it is for, first what is `wanted`. Gives its number, or nothing. */
export function createRoomBySheet(wanted: number): Promise<bigint | undefined> {
  const form = createRoomForm();
  // load has already put the error into the form's state, where the sheet finds it, so the
  // rejection needs no further handling here.
  void form.load().catch(() => {});
  return showSheet<bigint>(
    (sheet) => {
      if (form.state.value === 'failed') return <NetworkErrorView error={form.failure.value} onRetry={form.load} />;
      if (form.state.value === 'loading') return <LoadingView />;
      return <RoomTypes sets={form.sets.value.filter(({ tabList }) => tabList.length)} wanted={wanted} sheet={sheet} />;
    },
    { name: 'new_room', title: lookupMessage('home_create_room_title'), height: 440 },
  );
}

function RoomTypes({ sets, wanted, sheet }: { sets: readonly TabSet[]; wanted: number; sheet: OpenPage<bigint> }) {
  // findIndex gives -1 when no set has the wanted kind, and Math.max turns that into 0, the first
  // set. This counts only for the first render: a list that comes later doesn't move the choice.
  const chosen = useSignal(
    Math.max(
      0,
      sets.findIndex(({ tabList }) => tabList.some(({ tabId }) => tabId === wanted)),
    ),
  );
  async function create({ tabId }: TabInfo) {
    const id = await createOwnRoom({ tabId });
    // Without a number the person kept their room locked or the request failed, so the sheet stays
    // open for another try.
    if (id) sheet.close(id);
  }
  return (
    <div class="flex flex-col gap-3 px-4 pt-1 pb-4">
      <div class="scrollbar-none flex justify-between gap-1 overflow-x-auto">
        {sets.map(({ title, titleLogos }, index) => {
          const isChosen = index === chosen.value;
          const logo = isChosen ? titleLogos?.titleLogoSelected : titleLogos?.titleLogoUnselected;
          return (
            <button
              key={title}
              type="button"
              aria-pressed={isChosen}
              class={`pressable touch-target flex min-h-8 w-[calc((100cqw-40px)/3)] shrink-0 items-center justify-center gap-0.5 rounded-full px-2 font-semibold text-xs ${isChosen ? 'bg-ink text-surface' : 'bg-ink/10'}`}
              onClick={() => {
                chosen.value = index;
              }}
            >
              {logo && <NetworkImageView address={logo} fit="contain" class="size-4 shrink-0" />}
              <span class="truncate">{title}</span>
            </button>
          );
        })}
      </div>
      <div class="h-72 overflow-y-auto rounded-[20px] bg-fill py-3">
        <RoomTypeCards tabs={sets[chosen.value]?.tabList ?? []} onPick={create} />
      </div>
    </div>
  );
}
