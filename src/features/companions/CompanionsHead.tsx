/*
 * Supplies what stands around the list of companions: banners, a coupon chip and a row of quick
 * filters. Each part draws nothing when it has nothing to show. The filter groups belong to the
 * caller: a tap builds a new list of groups and hands it up through onChange, and the chips follow
 * once it comes back as a property.
 */
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { createNewMark } from '#core/store/newMark';
import { useBanners } from '#features/home/banners';
import { FilterButton } from '#features/home/filters/FilterSheet';
import { choose, type FilterGroup, newGroup } from '#features/home/filters/filters';
import { PartyBanners } from '#features/home/party/PartyBanners';
import { lookupMessage } from '#l10n';
import { CouponStatus } from '#proto/gameaccompany/coupons_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { SelectType } from '#proto/topic_channel/enums_pb';
import { HomePageRoomFilterOptionFlag as OptionFlag } from '#proto/topic_channel/home_page_pb';
import { useFetched } from '#ui/lists/useFetched';
import { Picture } from '#ui/pictures/Picture';
import { Chip } from '#ui/press/chips';
import { RedDot } from '#ui/tell/badges';

const GAME_ACCOMPANY = 24;

/** What the service proposes over the list; one that leads to this page stays away. */
export function Banners() {
  // Filtered before the length is looked at, so that a lone banner leading here leaves no empty
  // frame.
  const banners = useBanners(GAME_ACCOMPANY).filter(({ jumpUri }) => !jumpUri.includes('ladderPlayersV2'));
  if (!banners.length) return null;
  return (
    <div class="mx-4 my-2 overflow-hidden rounded-card-small">
      <PartyBanners banners={banners} />
    </div>
  );
}

/** The best coupon that the person has, for as long as it can be used. */
export function CouponChip({ round }: { round: number }) {
  const coupons = useFetched(() => unaryCall(Order.method.getUserAccompanyCoupon, {}, { silent: true }), [round])?.couponList;
  // Takes the first usable coupon in the order of the answer; nothing is sorted here, so that
  // order decides which one counts as best.
  const best = coupons?.find(({ status }) => status === CouponStatus.NORMAL); // others wait for an order to be paid
  // Ends here too while there is no answer or no usable coupon. The expiry is in seconds and
  // Date.now in milliseconds, hence the factor of 1000.
  if (!best?.config || Number(best.expireAt) * 1000 < Date.now()) return null;
  // The percentage is what remains to be paid: 80 is shown as 20 off.
  return (
    <Chip
      icon={<Picture name="assets/ladder_players/ic_discount.webp" class="size-4 text-danger" />}
      onPress={() => void openPage('coupon')}
    >
      <span class="text-danger">{lookupMessage('play_mate_discounted_price', { n: 100 - best.config.percent })}</span>
    </Chip>
  );
}

/**
 * Made once for the module, so all quick filters share one mark.
 */
const isPriceNew = createNewMark('FILTER_TYPE_PRICE');

interface QuickFiltersProps {
  groups: readonly FilterGroup[];
  /**
   * Receives the whole list of groups, including those that have no chips here.
   */
  onChange: (groups: readonly FilterGroup[]) => void;
  onOpenAll: () => void;
  /** Stands before them */
  children: ComponentChildren;
}

/** The filters with few choices, one tap away; a second tap takes a choice back. */
export function QuickFilters({ groups, onChange, onOpenAll, children }: QuickFiltersProps) {
  if (!groups.length) return null;
  // Groups that allow several choices get no chips and are left to the sheet behind the filter
  // button, which still receives all groups.
  const quick = groups.filter(({ filter }) => filter.selectType !== SelectType.MULTIPLE);
  // The red dot goes on this one option. Without a price option it is undefined, and no chip
  // matches it.
  const firstPrice = quick.flatMap(({ filter }) => filter.optionList).find(({ id }) => id.startsWith('price_'))?.id;
  function tap(group: FilterGroup, id: string) {
    // A tap on any quick filter, not just a price, puts the dot away.
    isPriceNew.clear();
    // A chosen option is taken back by starting its group afresh, for example when the same price
    // is tapped twice.
    const next = group.chosen.includes(id) ? newGroup(group.filter) : choose(group, id);
    // The group is found by identity, which works because filtering keeps the same objects. The
    // others pass on unchanged.
    onChange(groups.map((one) => (one === group ? next : one)));
  }
  // The option for no limit gets no chip, as a second tap on a choice does its work. The chips of
  // all groups end up in one row with their ids as keys, so an id must not occur in two of these
  // groups.
  return (
    <div class="flex items-center">
      <div class="scrollbar-none fading-end flex min-w-0 flex-1 gap-1.5 overflow-x-auto px-4 py-2">
        {children}
        {quick.flatMap((group) =>
          group.filter.optionList
            .filter(({ flag }) => flag !== OptionFlag.UNLIMITED)
            .map(({ id, name }) => (
              <span key={id} class="relative shrink-0">
                <Chip selected={group.chosen.includes(id)} onPress={() => tap(group, id)}>
                  <bdi>{id === 'win' ? group.filter.name : name}</bdi>
                </Chip>
                {id === firstPrice && isPriceNew.isDue() && <RedDot class="absolute inset-e-0.5 top-0.5" />}
              </span>
            )),
        )}
      </div>
      <FilterButton groups={groups} onPress={onOpenAll} />
    </div>
  );
}
