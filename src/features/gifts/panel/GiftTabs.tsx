/*
 * Switches between waiting, failure and the tabs of gifts, following the state of the shop. Which
 * tab is on view is kept apart from which gift is chosen: until somebody taps a tab, the view
 * follows the choice, and after that it follows the tap. The choice changes only in the cells
 * further down.
 */
import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { vipState } from '#features/people/vip';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { RoomGifts } from '../roomGifts';
import { GiftPages } from './GiftPages';
import { VipEntry } from './VipEntry';

/** The gifts by kind, and the backpack at the end. */
export function GiftTabs({ gifts }: { gifts: RoomGifts }) {
  const { shop, choice } = gifts;
  const tabs = shop.tabs.value;
  /** What was tapped; until then the one with the chosen gift */
  const tapped = useSignal<bigint | undefined>(undefined);
  // An id that no tab has any longer falls back to the first tab. With no tabs at all this is
  // undefined in spite of the mark, which does no harm because open is read only inside the loops
  // over tabs.
  const open = tabs.find(({ id }) => id === (tapped.value ?? choice.tabId.value)) ?? tabs[0]!;

  if (shop.state.value !== 'ready') {
    return (
      <div class="grid h-76 min-h-24 shrink! place-items-center">
        {shop.state.value === 'loading' ? <LoadingMark size={28} /> : <NetworkErrorView error={shop.failure.value} onRetry={shop.retry} />}
      </div>
    );
  }
  // Every tab stays mounted and the others are only invisible, so changing tabs doesn't build
  // their pages anew. Comparing tab with open by identity works because both come from the same
  // array.
  return (
    <>
      <div class="flex h-10 items-center">
        <div role="tablist" class="scrollbar-none flex h-full min-w-0 flex-1 items-center overflow-x-auto px-4">
          {tabs.map(({ id, name }) => (
            <button
              key={id}
              type="button"
              role="tab"
              aria-selected={id === open.id}
              class={`pressable touch-target shrink-0 px-2 text-xs ${id === open.id ? 'font-bold' : 'font-semibold text-white/60'}`}
              onClick={() => {
                // Looking at another tab leaves the chosen gift, its count and its price as they
                // are.
                tapped.value = id;
              }}
            >
              {formatIgnoringPound(name)}
            </button>
          ))}
        </div>
        <CompactIconButton
          label={lookupMessage('gift_records')}
          class="shrink-0 px-3 text-white/50"
          onPress={() => void openPage('channel_live/channel_gift_record')}
        >
          <Picture name="assets/ugc/ic_24_ugc_history.webp" class="size-5" />
        </CompactIconButton>
        {vipState.value.enabled && <VipEntry />}
      </div>
      <div class="relative h-64 min-h-24 shrink!">
        {tabs.map((tab) => (
          <div key={tab.id} class={`absolute inset-0 ${tab === open ? '' : 'invisible'}`}>
            <GiftPages tab={tab} choice={gifts.choice} />
          </div>
        ))}
      </div>
    </>
  );
}
