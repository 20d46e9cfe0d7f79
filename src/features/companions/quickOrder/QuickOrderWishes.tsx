/*
 * Shows the form in which a customer describes the companion they want, and sends it as a quick
 * order. The form has no state of its own: chips, tiles and choosers read and write the signals in
 * `order.wishes`, so what is shown is what `order.send` will take. Choosers and the remark sheet
 * are awaited, and a dismissed one leaves the earlier choice alone. Sending goes through the local
 * `send`, which adds the step into the room and the offer to recharge when money is short.
 */
import type { Signal } from '@preact/signals';
import { ServiceError } from '#core/rpc';
import { currentRoomId, openRoomByLink } from '#features/room';
import { tagsOf } from '#features/teams';
import { openWallet } from '#features/wallet/openWallet';
import { comma, lookupMessage } from '#l10n';
import type { Tag } from '#proto/core/tags/tag_pb';
import { FlashOrderSelectorGender, type FlashOrderSelectorHero } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { showRequestError, showToast, showTwoButtonDialog } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';
import { chooseItems } from '#ui/write/chooseItems';
import { showValueEditSheet } from '#ui/write/ValueEditSheet';
import { MatchingPicture } from './QuickOrderOffers';
import type { QuickOrder } from './quickOrder';

/**
 * Both the rank and the lane chooser look up their tags under this key, so the two lists belong to
 * the same game.
 */
const GAME = 'mobile_legends';
/**
 * Limits what can be typed in the sheet. The order itself sends the remark as it finds it, without
 * another check of the length.
 */
const LONGEST_REMARK = 100;

/**
 * Sends the wishes and deals with what comes after. Without a room (`0n`) nothing more is needed,
 * because the order's `matching` signal already switches the page to the offers. With a room, the
 * person is told how many companions are online and is taken there.
 */
async function send(order: QuickOrder, roomId = 0n) {
  try {
    await order.send(roomId);
    if (!roomId) return;
    // Companions come to the room, so one hears them there.
    const n = order.companionsOnline.peek();
    // With a count of zero the toast is left out, but the room is opened all the same.
    if (n) showToast(lookupMessage('quick_order_playmates_told', { n }));
    void openRoomByLink(roomId);
  } catch (error) {
    // Only a lack of money gets the dialog; every other error is shown as it is. The class is
    // checked first because a caught value can be anything and need not have a `reason`.
    if (!(error instanceof ServiceError) || error.reason !== 'FLASH_ORDER_ERROR_REASON_NOT_ENOUGH_MONEY') return showRequestError(error);
    // Confirming leads to the wallet and ends here. The order is not sent again afterwards, so the
    // person has to press the button once more, with the wishes still filled in.
    const exchange = await showTwoButtonDialog({
      message: lookupMessage('flash_order_match_not_enough'),
      confirmLabel: lookupMessage('present_recharge'),
      dismissible: false,
      name: 'order_dialog',
    });
    if (exchange) await openWallet({ currency: 'goldCoin', from: 'quickorder', source: 'playmate_order' });
  }
}

/**
 * Partial on purpose of its type: a gender without an entry here gives `undefined`, and its chip
 * is drawn without an icon.
 */
const genderIcons: { readonly [G in FlashOrderSelectorGender]?: PictureName } = {
  [FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_BOY]: 'assets/channel/ic_male.webp',
  [FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_GIRL]: 'assets/channel/ic_female.webp',
};

/** What kind of companion one wishes for. */
export function Wishes({ order }: { order: QuickOrder }) {
  // Takes the signals out, not their values, so the handlers below can write to them and always
  // read the latest choice.
  const { groups, gender, group, requirements, toggle, ranks, lanes, heroes, remark } = order.wishes;
  const namesOf = (tags: readonly Tag[]) => tags.map(({ localizedName }) => localizedName).join(comma());
  /** Lets somebody choose among the tags of the game, and keeps them in the game's order. */
  async function chooseTags(section: 'rank' | 'lane', chosen: Signal<readonly Tag[]>) {
    // The list is read on each tap, not once per render, so the chooser offers the tags known at
    // that moment.
    const tags = tagsOf(GAME, section);
    const title = lookupMessage(section === 'rank' ? 'ladder_order_match_my_rank' : 'flash_order_tile_lane_text');
    const items = tags.map(({ id, localizedName: name }) => ({ id, name }));
    // There is just one group, and it bears the sheet's own title. The chosen tags go in as ids,
    // and ids come back.
    const ids = await chooseItems(
      title,
      new Map([[title, items]]),
      chosen.value.map(({ id }) => id),
    );
    // No answer changes nothing. An empty answer clears the lanes but is ignored for ranks, so a
    // rank once chosen can be replaced but not removed. Filtering the full list restores its
    // order: with tags a, b, c and the answer c, a, the result is a, c. Tags that are no longer in
    // the list drop out.
    if (ids && (ids.length || section === 'lane')) chosen.value = tags.filter(({ id }) => ids.includes(id));
  }
  async function chooseHeroes() {
    const catalogue = order.catalogue.value;
    const byGroup = new Map<string, { id: string; name: string }[]>();
    // A hero is listed under each of its groups, so one with two group names appears twice with
    // the same id, and one with none cannot be chosen. The map keeps insertion order, so groups
    // appear in the order in which the catalogue first names them.
    for (const { id, name, groupName } of catalogue) {
      for (const { value } of groupName) byGroup.set(value, [...(byGroup.get(value) ?? []), { id, name: name?.value ?? '' }]);
    }
    const ids = await chooseItems(
      lookupMessage('flash_order_tile_hero_text'),
      byGroup,
      heroes.value.map(({ id }) => id),
    );
    // Going through the catalogue instead of the ids yields a hero once even if it was listed in
    // several groups. Unlike with ranks, an empty answer is accepted and clears the choice.
    if (ids) heroes.value = catalogue.filter(({ id }) => ids.includes(id));
  }
  const nameOf = ({ name }: FlashOrderSelectorHero) => name?.value;
  const select = lookupMessage('flash_order_tile_select_text');
  return (
    <>
      <div class="min-h-0 flex-1 overflow-y-auto px-6 pb-4">
        <MatchingPicture size={231} avatar={90} />
        <Heading text={lookupMessage('ladder_order_match_mode')} />
        <div class="flex flex-wrap gap-2">
          {groups.value.map(({ gender: one }) => {
            // A group may come without a gender; the icon is then left out instead of being looked
            // up.
            const icon = one && genderIcons[one.gender];
            return (
              <Chip
                key={one?.gender}
                look="accent"
                selected={one?.gender === gender.value}
                icon={icon && <Picture name={icon} class="size-4" />}
                onPress={() => {
                  // Writing the gender is enough: the group and its requirements are computed from
                  // it. What was chosen for the other gender stays stored and returns on switching
                  // back.
                  gender.value = one!.gender;
                }}
              >
                {one?.genderName?.value}
              </Chip>
            );
          })}
        </div>
        <Heading text={lookupMessage('ladder_order_match_requirements')} />
        <div class="flex flex-wrap gap-2">
          {group.value?.tags.map((tag) => (
            <Chip
              key={tag.id}
              look="accent"
              selected={requirements.value.some(({ type }) => type === tag.type)}
              onPress={() => toggle(tag)}
            >
              {tag.name?.value}
            </Chip>
          ))}
        </div>
        <div class="mt-4 flex flex-col gap-2">
          <Tile
            label={lookupMessage('ladder_order_match_my_rank')}
            value={namesOf(ranks.value)}
            hint={select}
            onTap={() => chooseTags('rank', ranks)}
          />
          <Tile
            label={lookupMessage('flash_order_tile_lane_text')}
            value={namesOf(lanes.value)}
            hint={select}
            onTap={() => chooseTags('lane', lanes)}
          />
          <Tile
            label={lookupMessage('flash_order_tile_hero_text')}
            value={heroes.value.map(nameOf).join(comma())}
            hint={select}
            onTap={chooseHeroes}
          />
          <Tile
            label={lookupMessage('flash_order_tile_remark_text')}
            value={remark.value}
            hint={lookupMessage('flash_order_tile_fill_in_text')}
            onTap={async () => {
              // `??` falls back only when the sheet gives no answer. An empty string is a real
              // answer and erases the remark.
              remark.value = (await writeRemark(remark.value)) ?? remark.value;
            }}
          />
        </div>
      </div>
      <footer class="flex flex-col items-center gap-2 px-6 pt-2 pb-[max(20px,env(safe-area-inset-bottom))]">
        <CapsuleButton wide icon={<Picture name="assets/ladder_players/matching_btn.webp" class="size-5" />} onPress={() => send(order)}>
          {lookupMessage('ladder_order_match_title')}
        </CapsuleButton>
        {/* In a room, companions can come and be heard first. */}
        {currentRoomId.value > 0n && (
          <CapsuleButton wide look="outline" onPress={() => send(order, currentRoomId.value)}>
            {lookupMessage('ladder_host_order')}
          </CapsuleButton>
        )}
        <p class="flex items-center gap-1 text-ink-quiet text-xs">
          <Picture name="assets/ladder_players/report.webp" class="size-4" />
          {lookupMessage('ladder_order_match_tips')}
        </p>
      </footer>
    </>
  );
}

const Heading = ({ text }: { text: string }) => <h2 class="pt-4 pb-2 font-semibold text-sm">{text}</h2>;

/**
 * One row that shows a choice, or a fainter hint while the value is empty. The result of `onTap`
 * is discarded, so an async handler runs on without the row waiting for it. `bdi` keeps names and
 * remarks in another writing direction from disturbing the row.
 */
const Tile = ({ label, value, hint, onTap }: { label: string; value: string; hint: string; onTap: () => unknown }) => (
  <TapGuard class="flex min-h-12 items-center gap-2 rounded-card-small bg-white/15 px-4 text-sm" onTap={() => void onTap()}>
    <span class="shrink-0 font-semibold">{label}</span>
    <span class={`flex min-w-0 flex-1 justify-end ${value ? '' : 'opacity-70'}`}>
      <bdi class="truncate">{value || hint}</bdi>
    </span>
    <Picture name="assets/my/general_arrows_right_white.webp" class="size-4 shrink-0" />
  </TapGuard>
);

/**
 * Resolves to the new text, or to `undefined` if none was given. `mayBeEmpty` is what lets the
 * caller receive an empty string and so clear an earlier remark.
 */
const writeRemark = (value: string): Promise<string | undefined> =>
  showValueEditSheet({
    title: lookupMessage('flash_order_tile_remark_text'),
    hint: lookupMessage('flash_order_tile_remark_fill_text'),
    value,
    kind: 'text',
    lines: 3,
    maxLength: LONGEST_REMARK,
    mayBeEmpty: true,
  });
