/*
 * Collects wishes for a companion, sends them and then shows the companions who answer to them.
 * All state sits in the object from `createQuickOrder`: while it has no `matching`, the page shows
 * the form, whose fields write straight into the signals of `order.wishes`. Once `matching` has a
 * value, the top bar gains a countdown and a cancel button, and the form gives way to offers, or
 * to a waiting picture while there are none. Ordering from an offer passes the quick order's id on
 * to the confirmation page.
 */
import { type Signal, useSignal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { goBack, openPage, type PageProps } from '#core/pages';
import { ServiceError } from '#core/rpc';
import { currentUserId } from '#core/session';
import { VoiceNote } from '#features/posts/VoiceNote';
import { currentRoomId } from '#features/room';
import { loadGames, tagsOf } from '#features/teams';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import type { Tag } from '#proto/core/tags/tag_pb';
import { type Companion, FlashOrderSelectorGender, type FlashOrderSelectorHero } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Chip } from '#ui/chips';
import { chooseItems } from '#ui/chooseItems';
import { formatCompactNumber } from '#ui/compactNumber';
import { showRequestError, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { TapGuard } from '#ui/TapGuard';
import { TextField } from '#ui/TextField';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { SkillPriceText, SkillTags, Stars } from './parts';
import { countdownText, createQuickOrder, type QuickOrder, wishesText } from './quickOrder';

/**
 * The game whose rank and lane tags the form offers.
 */
const GAME = 'mobile_legends';
/**
 * The most characters the remark field takes in.
 */
const LONGEST_REMARK = 100;

/** Says what kind of companion one wishes for, and shows who is free to play. */
export default function QuickOrderPage({ scope }: PageProps<'flashOrderMatch'>) {
  // Created once per mount, so that the wishes and a running matching survive renders. The two
  // loads run side by side and neither is awaited; the page follows the first through `state`.
  const order = useMemo(() => {
    const made = createQuickOrder(scope);
    void made.load();
    void loadGames();
    return made;
  }, []);
  const { state, matching, secondsLeft } = order;
  // `matching` decides between the two main views. The form needs both a ready state and no
  // matching, whereas a matching is shown whatever the state is. The bar and the form sit together
  // in the `in-room` wrapper, and `Matching` stays outside it.
  return (
    <div class="relative flex size-full flex-col bg-[#100022] text-white [--top-bar-ground:transparent]">
      <Picture name="assets/ladder_players/ladder_match_bg.webp" fit="cover" class="absolute size-full" />
      <div class="relative flex min-h-0 flex-1 flex-col">
        <div class="in-room contents">
          <ThemedTopBar
            title={
              <span class="flex flex-col items-center">
                {lookupMessage('flash_order_match_page_title')}
                {matching.value && (
                  <span role="timer" class="flex items-center gap-1 font-semibold text-xs">
                    <Picture name="assets/ladder_players/discover_record.webp" class="size-4" />
                    {countdownText(secondsLeft.value)}
                  </span>
                )}
              </span>
            }
            onBack={goBack}
            actions={
              matching.value && (
                <CapsuleButton
                  size="small"
                  look="outline"
                  class="border-white/50! px-3! text-white!"
                  onPress={() => order.cancel().catch(showRequestError)}
                >
                  {lookupMessage('cancel')}
                </CapsuleButton>
              )
            }
          />
          {state.value === 'loading' && <LoadingView class="my-auto" />}
          {state.value === 'failed' && <NetworkErrorView onRetry={order.load} class="my-auto" />}
          {state.value === 'ready' && !matching.value && <Wishes order={order} />}
        </div>
        {/* The cards of companions are white. */}
        {matching.value && <Matching order={order} />}
      </div>
    </div>
  );
}

/**
 * Sends the wishes, either to everybody or with a room's id; 0n stands for no room. Errors end
 * here in a message or a dialog, so the buttons can call this without catching anything.
 */
async function send(order: QuickOrder, roomId = 0n) {
  try {
    await order.send(roomId);
  } catch (error) {
    // A caught value can be of any type, so its class is checked before `reason` is read. Only a
    // lack of money gets the dialog below; everything else is reported as an ordinary request
    // error.
    if (!(error instanceof ServiceError) || error.reason !== 'FLASH_ORDER_ERROR_REASON_NOT_ENOUGH_MONEY') return showRequestError(error);
    const exchange = await showTwoButtonDialog({
      message: lookupMessage('flash_order_match_not_enough'),
      confirmLabel: lookupMessage('ladder_top_up'),
      dismissible: false,
      name: 'order_dialog',
    });
    // The wallet opens only on a confirmed dialog. The wishes are not sent again afterwards: they
    // stay in the form, and the person presses the button once more.
    if (exchange) await openWallet({ currency: 'goldCoin', from: 'quickorder', source: 'playmate_order' });
  }
}

/**
 * Partial on purpose of its type: a gender that has no entry yields undefined, and its chip is
 * then drawn without an icon.
 */
const genderIcons: { readonly [G in FlashOrderSelectorGender]?: PictureName } = {
  [FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_BOY]: 'assets/channel/ic_male.webp',
  [FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_GIRL]: 'assets/channel/ic_female.webp',
};

function Wishes({ order }: { order: QuickOrder }) {
  // These are signals shared with `order`, so what is chosen here is what `order.send` can work
  // from, with no separate step to submit the form. A requirement counts as selected when one of
  // the chosen ones has the same `type`, not the same id.
  const { groups, gender, group, requirements, toggle, ranks, lanes, heroes, remark } = order.wishes;
  const namesOf = (tags: readonly Tag[]) => tags.map(({ localizedName }) => localizedName).join(', ');
  /** Lets somebody choose among the tags of the game, and keeps them in the game's order. */
  async function chooseTags(section: 'rank' | 'lane', chosen: Signal<readonly Tag[]>) {
    // Read on each tap and not at render, so the sheet offers the tags known at that moment. The
    // same array later filters the answer, which keeps ids and tags consistent.
    const tags = tagsOf(GAME, section);
    const title = lookupMessage(section === 'rank' ? 'ladder_order_match_my_rank' : 'flash_order_tile_lane_text');
    const items = tags.map(({ id, localizedName: name }) => ({ id, name }));
    // The chooser expects items by group. Tags have just one group, so the title serves as its
    // name too.
    const ids = await chooseItems(
      title,
      new Map([[title, items]]),
      chosen.value.map(({ id }) => id),
    );
    // No answer leaves the former choice alone. An empty answer is accepted for lanes, where it
    // clears the choice, but ignored for ranks, so a rank once chosen can be replaced but not
    // removed. Picking the third tag and then the first stores first, third.
    if (ids && (ids.length || section === 'lane')) chosen.value = tags.filter(({ id }) => ids.includes(id));
  }
  async function chooseHeroes() {
    // Held for the whole call, so that the ids coming back are looked up in the same catalogue the
    // sheet was built from, even if the signal changes while it is open.
    const catalogue = order.catalogue.value;
    const byGroup = new Map<string, { id: string; name: string }[]>();
    for (const { id, name, groupName } of catalogue) {
      // A hero with several group names is listed under each of them: one in groups A and B
      // appears twice with the same id. A hero without a group is not offered, and a missing name
      // becomes an empty string.
      for (const { value } of groupName) byGroup.set(value, [...(byGroup.get(value) ?? []), { id, name: name?.value ?? '' }]);
    }
    const ids = await chooseItems(
      lookupMessage('flash_order_tile_hero_text'),
      byGroup,
      heroes.value.map(({ id }) => id),
    );
    // An empty array is truthy, so deselecting every hero clears the wish; only a missing answer
    // keeps the old one. Filtering the catalogue stores a hero once, however many groups it was
    // listed in.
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
            // Undefined when the group carries no gender or the gender has no icon; the chip copes
            // with both.
            const icon = one && genderIcons[one.gender];
            return (
              <Chip
                key={one?.gender}
                look="accent"
                selected={one?.gender === gender.value}
                icon={icon && <Picture name={icon} class="size-4" />}
                onPress={() => {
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
            hint=""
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
            value={heroes.value.map(nameOf).join(', ')}
            hint={select}
            onTap={chooseHeroes}
          />
          <Tile
            label={lookupMessage('flash_order_tile_remark_text')}
            value={remark.value}
            hint={lookupMessage('flash_order_tile_fill_in_text')}
            onTap={async () => {
              // `??` and not `||`: an empty remark that was confirmed must replace the old one,
              // while undefined, from a sheet closed without confirming, must keep it.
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
 * A row of the form that shows the chosen value, or the dimmed hint while the value is empty. An
 * empty hint, as for the rank, leaves that space blank. `onTap` may be asynchronous; its result is
 * dropped, so it has to handle its own failures.
 */
const Tile = ({ label, value, hint, onTap }: { label: string; value: string; hint: string; onTap: () => unknown }) => (
  <TapGuard class="flex min-h-12 items-center gap-2 rounded-card-small bg-white/15 px-4 text-sm" onTap={() => void onTap()}>
    <span class="shrink-0 font-semibold">{label}</span>
    <span dir="auto" class={`min-w-0 flex-1 truncate text-end ${value ? '' : 'opacity-70'}`}>
      {value || hint}
    </span>
    <Picture name="assets/my/general_arrows_right_white.webp" class="size-4 shrink-0" />
  </TapGuard>
);

/**
 * Resolves with the text once it is confirmed, because the sheet's `close` is itself the confirm
 * callback, and with undefined when the sheet goes away without one.
 */
function writeRemark(before: string): Promise<string | undefined> {
  return showSheet<string>((sheet) => <RemarkField before={before} confirm={sheet.close} />, {
    title: lookupMessage('flash_order_tile_remark_text'),
    name: 'onHeroTap',
  });
}

function RemarkField({ before, confirm }: { before: string; confirm: (remark: string) => void }) {
  // A draft that starts from the former remark. Typing changes only this signal, so the wish stays
  // untouched until the button hands the text over.
  const text = useSignal(before);
  return (
    <div class="flex flex-col gap-3 px-4 pb-6">
      <TextField
        value={text}
        label={lookupMessage('flash_order_tile_remark_text')}
        hint={lookupMessage('flash_order_tile_remark_fill_text')}
        lines={3}
        maxLength={LONGEST_REMARK}
        counter
        autoFocus
      />
      <CapsuleButton wide onPress={() => confirm(text.value)}>
        {lookupMessage('flash_order_bottom_shett_right')}
      </CapsuleButton>
    </div>
  );
}

/** The person in the middle of widening circles. */
const MatchingPicture = ({ size, avatar }: { size: number; avatar: number }) => (
  <div class="relative mx-auto grid place-items-center" style={{ width: size, height: size }}>
    <Picture name="assets/lottie/ladder_players/matching/data.json" class="absolute size-full" />
    <AvatarImage uid={currentUserId.value} size={avatar} class="relative rounded-full" />
  </div>
);

/**
 * Shows the wishes that were sent and, below them, the offers. Until the first companion arrives,
 * the number of companions online and the picture of the person take the list's place.
 */
function Matching({ order }: { order: QuickOrder }) {
  // Holds because the page renders this component only while `matching` has a value.
  const matching = order.matching.value!;
  const text = wishesText(matching);
  // The list cancels the 16px padding on both sides, hence the added 32px of width, so that cards
  // can scroll to the very edge. Its own padding of 40px a side matches the 80px that `Offer`
  // takes off its width: in a 400px container a card is 320px wide and the first one rests in the
  // middle.
  return (
    <div class="flex min-h-0 flex-1 flex-col items-center gap-4 overflow-y-auto px-4 pt-2 pb-6">
      {text && <p class="line-clamp-3 w-full rounded-chip bg-white/20 px-3 py-2 text-center text-sm">{text}</p>}
      {matching.companions.length ? (
        <ul class="scrollbar-none -mx-4 flex w-[calc(100%+32px)] flex-1 snap-x snap-mandatory items-start gap-2.5 overflow-x-auto px-10">
          {matching.companions.map((companion) => (
            <Offer key={companion.uid} companion={companion} orderId={matching.order!.orderId} />
          ))}
        </ul>
      ) : (
        <>
          <p class="line-clamp-2 text-center text-sm">
            {lookupMessage('online')} <b class="text-accent">{order.companionsOnline.value}</b> {lookupMessage('ladder_order_match_online')}
          </p>
          <div class="pt-8">
            <MatchingPicture size={301} avatar={100} />
          </div>
        </>
      )}
    </div>
  );
}

/** A companion who is free to play now. */
function Offer({ companion: { uid, userInfo, accompany }, orderId }: { companion: Companion; orderId: string }) {
  // Without `accompany` all of these are undefined, and the card still renders, with empty tags, a
  // score of 0 and neither intro nor voice note.
  const { collectionId: id, audio, intro, skillPrice, orderDescription } = accompany ?? {};
  // Halves the total for the stars, so 9 gives 4.5. A missing or negative total counts as 0.
  const score = Math.max(0, orderDescription?.totalScore ?? 0) / 2;
  // The voice note and the order button are siblings of the tappable area, not children, so
  // pressing them does not also open the skill page. The note is therefore placed over the picture
  // by its position, and the name bar keeps free space at its end for it. The order button sends
  // `orderId` along as `flashOrderId`, which the confirmation page passes to `createOrdering`.
  return (
    <li class="grown-in-view relative w-[calc(100cqw-80px)] shrink-0 snap-center overflow-hidden rounded-sheet bg-white text-deep">
      <TapGuard class="block w-full" onTap={() => void openPage('ladderPlayers/skillDetail', { uid, collectionId: id })}>
        <span class="relative block h-[36dvh] min-h-40">
          <AvatarImage uid={uid} size={320} class="absolute! inset-0 size-full!" />
          <span class="absolute inset-x-0 bottom-0 flex items-center gap-1 bg-linear-to-t from-black/80 to-transparent ps-2 pe-28 pt-6 pb-2.5 text-base text-white">
            <Picture
              name={userInfo?.gender === Gender.MALE ? 'assets/im/ico_list_gender_men.webp' : 'assets/im/ico_list_gender_women.webp'}
              class="size-4 shrink-0"
            />
            <bdi class="line-clamp-2 text-start">{userInfo?.nickname}</bdi>
          </span>
        </span>
        <span class="flex flex-col gap-1.5 px-3 pt-3">
          <SkillTags
            opsTagList={accompany?.opsTags ?? []}
            skillTagList={accompany?.skillTags ?? []}
            primaryTag={accompany?.primaryTag ?? []}
            power={accompany?.mlbbPower ?? 0n}
          />
          {intro?.input && (
            <span dir="auto" class="line-clamp-2 text-start text-deep/50 text-xs">
              {intro.input}
            </span>
          )}
          <span class="flex flex-col gap-3 rounded-card-small bg-fill px-2.5 py-2 text-xs">
            <span class="flex flex-wrap items-center gap-2">
              {lookupMessage('ladder_player_detail_price')} <SkillPriceText price={skillPrice} />
            </span>
            <span class="flex items-center gap-1">
              {lookupMessage('accompany_comments_star_text')}: <Stars score={score} />
              <span class="text-2xs text-gold">({formatCompactNumber(orderDescription?.completeOrder ?? 0)})</span>
            </span>
          </span>
        </span>
      </TapGuard>
      {audio?.url && (
        <span class="absolute inset-e-2 top-[36dvh] -translate-y-11 rounded-full bg-white/80">
          <VoiceNote address={audio.url} seconds={audio.long} compact />
        </span>
      )}
      <div class="p-3">
        <CapsuleButton
          wide
          class="bg-deep! text-white!"
          onPress={() => void openPage('orderConfirm', { id, uid, from_function: 'quickorder', flashOrderId: orderId })}
        >
          {lookupMessage('ladder_players_order')}
        </CapsuleButton>
      </div>
    </li>
  );
}
