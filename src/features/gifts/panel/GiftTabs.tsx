import { useSignal } from '@preact/signals';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { CompactIconButton } from '#ui/CompactIconButton';
import { LoadingMark } from '#ui/LoadingMark';
import { PageDots } from '#ui/PageDots';
import { Picture } from '#ui/pictures/Picture';
import { NetworkErrorView } from '#ui/StatePlaceholder';
import type { RoomGifts } from '../roomGifts';
import { BACKPACK, type GiftItem, type GiftTab } from '../shop';
import { GiftCell } from './GiftCell';

const PER_PAGE = 8;

/** The gifts by kind, and the backpack at the end. */
export function GiftTabs({ gifts }: { gifts: RoomGifts }) {
  const { shop, choice } = gifts;
  const tabs = shop.tabs.value;
  const openTab = useSignal<bigint | undefined>(choice.tabId.peek());
  const open = tabs.find(({ id }) => id === openTab.value) ?? tabs[0]!;

  if (shop.state.value !== 'ready') {
    return (
      <div class="grid h-76 place-items-center">
        {shop.state.value === 'loading' ? <LoadingMark size={28} /> : <NetworkErrorView onRetry={shop.retry} />}
      </div>
    );
  }
  return (
    <>
      <div role="tablist" class="scrollbar-none flex h-10 items-center overflow-x-auto px-4">
        {tabs.map(({ id, name }) => (
          <button
            key={id}
            type="button"
            role="tab"
            aria-selected={id === open.id}
            class={`pressable touch-target relative shrink-0 px-2 text-xs ${id === open.id ? 'font-bold' : 'font-semibold text-white/30'}`}
            onClick={() => {
              openTab.value = id;
            }}
          >
            {formatIgnoringPound(name)}
          </button>
        ))}
        <CompactIconButton
          label={lookupMessage('am_fix_translation_38')}
          class="ms-auto text-white/50"
          onPress={() => void openPage('channel_live/channel_gift_record')}
        >
          <Picture name="assets/ugc/ic_24_ugc_history.webp" class="size-5" />
        </CompactIconButton>
      </div>
      <div class="relative h-64">
        {tabs.map((tab) => (
          <div key={tab.id} class={`absolute inset-0 ${tab === open ? '' : 'invisible'}`}>
            <GiftPages tab={tab} choice={gifts.choice} />
          </div>
        ))}
      </div>
    </>
  );
}

/** Two rows of four to a page; pages are swiped. */
function GiftPages({ tab, choice }: { tab: GiftTab; choice: RoomGifts['choice'] }) {
  const strip = useRef<HTMLDivElement>(null);
  const page = useSignal(0);
  const pages: GiftItem[][] = [];
  for (let from = 0; from < tab.items.length; from += PER_PAGE) pages.push(tab.items.slice(from, from + PER_PAGE));

  // The panel opens where the chosen gift is.
  useLayoutEffect(() => {
    const index = choice.tabId.peek() === tab.id ? tab.items.findIndex(({ gift }) => gift.giftId === choice.gift.peek()?.giftId) : 0;
    strip.current?.children[Math.floor(Math.max(index, 0) / PER_PAGE)]?.scrollIntoView({ behavior: 'instant', block: 'nearest' });
  }, []);

  if (!pages.length) {
    const text = tab.id === BACKPACK ? 'present_backpack_empty_desc' : 'present_gift_empty_desc';
    return <p class="grid h-full place-items-center px-8 text-center text-sm text-white/50">{lookupMessage(text)}</p>;
  }
  return (
    <div role="tabpanel" class="flex h-full flex-col">
      <div
        ref={strip}
        class="scrollbar-none flex snap-x snap-mandatory overflow-x-auto"
        onScroll={({ currentTarget: { scrollLeft, clientWidth } }) => {
          page.value = Math.round(Math.abs(scrollLeft) / clientWidth);
        }}
      >
        {pages.map((items, index) => (
          <div key={index} class="grid w-full shrink-0 snap-start auto-rows-[108px] grid-cols-4 content-start gap-y-2 px-2 pt-1">
            {items.map((item) => (
              <GiftCell
                key={item.gift.giftId}
                item={item}
                isChosen={choice.tabId.value === tab.id && choice.gift.value?.giftId === item.gift.giftId}
                onChoose={() => choice.select(item.gift, tab.id, item.count)}
              />
            ))}
          </div>
        ))}
      </div>
      {pages.length > 1 && <PageDots count={pages.length} current={page.value} class="mt-auto pb-1" />}
    </div>
  );
}
