/*
 * Draws the gifts of one tab as pages of cells, or a line of text when there are none. The
 * highlight and the starting place both come from the shared choice, and a tap writes back to it.
 */
import { lookupMessage } from '#l10n';
import { GiftType } from '#proto/gift/gift_pb';
import { GridPages } from '#ui/pages/GridPages';
import type { Choice } from '../choice';
import { BACKPACK, type GiftTab } from '../shop';
import { GiftCell } from './GiftCell';

/** The gifts of a tab. The panel opens where the chosen one is. */
export function GiftPages({ tab, choice }: { tab: GiftTab; choice: Choice }) {
  if (!tab.items.length) {
    const text = tab.id === BACKPACK ? 'present_backpack_empty_desc' : 'present_gift_empty_desc';
    return <p class="grid h-full place-items-center px-8 text-center text-sm text-white/50">{lookupMessage(text)}</p>;
  }
  // This compares the tab that the choice was made in, not the tab on view. A gift listed under
  // two tabs is thus marked only where it was chosen.
  const isOpen = choice.tabId.value === tab.id;
  const chosen = choice.gift.value?.giftId;
  // With the chosen gift fourth in the list, start is 3; the other tabs start at 0.
  return (
    <div role="tabpanel" class="flex h-full flex-col">
      <GridPages
        items={tab.items}
        start={isOpen ? tab.items.findIndex(({ gift }) => gift.giftId === chosen) : 0}
        rows="auto-rows-[calc(66px+2.625rem)] gap-y-2 px-2 pt-1"
        draw={(item) => (
          <GiftCell
            key={item.gift.giftId}
            item={item}
            isChosen={isOpen && chosen === item.gift.giftId}
            onChoose={() => choice.select(item.gift, tab.id, item.gift.giftType === GiftType.GIFT_TYPE_SELF_OPEN ? undefined : item.count)}
          />
        )}
      />
    </div>
  );
}
