import { useSignal } from '@preact/signals';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { GiftType } from '#proto/gift/gift_pb';
import { PageDots } from '#ui/PageDots';
import type { Choice } from '../choice';
import { BACKPACK, type GiftItem, type GiftTab } from '../shop';
import { GiftCell } from './GiftCell';

const PER_PAGE = 8;

/** Two rows of four to a page; pages are swiped. */
export function GiftPages({ tab, choice }: { tab: GiftTab; choice: Choice }) {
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
                onChoose={() =>
                  choice.select(item.gift, tab.id, item.gift.giftType === GiftType.GIFT_TYPE_SELF_OPEN ? undefined : item.count)
                }
              />
            ))}
          </div>
        ))}
      </div>
      {pages.length > 1 && <PageDots count={pages.length} current={page.value} class="mt-auto pb-1" />}
    </div>
  );
}
