/*
 * Shows hired companions the open orders of customers, and leads everyone else through applying.
 * The companion status decides which of the two appears and is read again whenever the page
 * returns to the top. Hired companions get two tabs, each with its own list for one kind of order.
 * From a tile the path splits: an ordinary order is confirmed and taken on the spot, while a host
 * order leads into the customer's room. Both the tile and the confirmation draw the customer's
 * wishes with the same component.
 */
import { timestampMs } from '@bufbuild/protobuf/wkt';
import type { ComponentChildren } from 'preact';
import { useEffect, useMemo } from 'preact/hooks';
import { clockText } from '#core/clock';
import { type OpenPage, openPage, type PageProps } from '#core/pages';
import { onThisClock } from '#core/serverClock';
import { GenderSign } from '#features/people/GenderSign';
import { RANKED_GAME } from '#features/people/rankedGame';
import { UserAvatar } from '#features/people/UserAvatar';
import { openRoomByLink } from '#features/room';
import { games, loadGames } from '#features/teams';
import { comma, lookupMessage, requestErrorText } from '#l10n';
import type { GetCompanionStatusResp } from '#proto/game_accompany/game_accompany_pb';
import { FlashOrderGameType, FlashOrderSelectorGender } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { GameTagChip } from '#ui/press/chips';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { createCompanionStatus, isHired, isUnderReview } from '../application/status';
import { createOpenOrders, isHostOrder, isOfOtherGame, type OpenOrder, offerState } from './openOrders';
import { QuickOrderHelp } from './QuickOrderHelp';

/**
 * Handed along as channel_source when a tile opens a room.
 */
const ENTERED_FROM_ORDER = 76;

/** Where companions find customers who want to play now. */
export default function QuickOrderCentrePage({ page, scope, parameters: { tab } }: PageProps<'ladderPlayers/quickOrderList'>) {
  // Made once per page, so renders don't start over with an unknown status.
  const { status, failure, refresh } = useMemo(() => createCompanionStatus(scope), []);
  // An unknown status counts as not hired, so the top bar shows the help button until the answer
  // is there. For hired companions help moves next to the tabs, and the bar has room for settings
  // and received orders.
  const hired = status.value !== undefined && isHired(status.value);
  // Tiles look up the localized name of the game in this shared list; until it is loaded they
  // leave the name blank.
  useEffect(() => void loadGames(), []);
  useEffect(() => {
    // Coming back from the application page must show the new state, so the status is read each
    // time the page gets on top, not just at the start.
    if (page.isOnTop.value) void refresh();
  }, [page.isOnTop.value]);
  // One of four bodies is shown: loading, error, application or centre. The error needs a missing
  // status, so when a later refresh fails while a status is still held, the content stays in
  // place.
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar
        title={lookupMessage('flash_order_center_title')}
        actions={
          hired ? (
            <>
              <CompactIconButton
                label={lookupMessage('ladder_players_center_title')}
                class="size-10"
                onPress={() => void openPage('ladderPlayers/center')}
              >
                <Picture name="assets/im/me_setting.webp" class="size-6" />
              </CompactIconButton>
              <CompactIconButton
                label={lookupMessage('me_tab_page_playmate_center_order_text')}
                class="size-10"
                onPress={() => void openPage('orderList', { type: 'receive' })}
              >
                <Picture name="assets/ladder_players/ic_sk_list_order.webp" class="size-6" />
              </CompactIconButton>
            </>
          ) : (
            <QuickOrderHelp />
          )
        }
      />
      {!status.value && !failure.value && <LoadingView class="my-auto" />}
      {!status.value && failure.value !== undefined && <NetworkErrorView error={failure.value} onRetry={refresh} class="my-auto" />}
      {status.value && !hired && <Applicant status={status.value} />}
      {hired && <Centre page={page} firstTab={tab} />}
    </div>
  );
}

/** Who isn't hired yet applies, waits for the answer, or reads why it was no. */
function Applicant({ status }: { status: GetCompanionStatusResp }) {
  // Checked before the rejection text below, so somebody whose application is being looked at sees
  // neither an old reason nor the button to apply.
  if (isUnderReview(status))
    return <EmptyStateView picture="assets/default/empty_waiting.webp" text={lookupMessage('ladder_toast_review')} class="my-auto" />;
  return (
    <EmptyStateView
      picture="assets/default/empty_orders.webp"
      text={status.rejectedReason || lookupMessage('playmate_only_support_location')}
      action={lookupMessage('group_verify_dialog_button_apply')}
      onAction={() => openPage('ladderPlayers/center/add')}
      class="my-auto"
    />
  );
}

/** A link names the tab by its kind of order: 20 for the rooms of customers. */
function Centre({ page, firstTab }: { page: OpenPage; firstTab: number | undefined }) {
  // Another kind, or none at all, opens the first tab.
  const isRoomFirst = firstTab === FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB_ORDER_CHANNEL;
  // The index has to match the order of both the tab labels and the pages below: 0 for quick
  // orders, 1 for rooms. It is made once, so a parameter that changes later doesn't move somebody
  // to another tab.
  const tabs = useMemo(() => createTabController(isRoomFirst ? 1 : 0), []);
  return (
    <>
      <div class="flex items-center pe-2">
        <BadgeTabBar
          spread
          controller={tabs}
          tabs={[
            { label: lookupMessage('flash_order_center_tab_quick_order') },
            { label: lookupMessage('flash_order_center_tab_room_order') },
          ]}
          class="min-w-0 flex-1"
        />
        <QuickOrderHelp />
      </div>
      <BadgeTabPageView
        controller={tabs}
        class="min-h-0 flex-1"
        pages={[
          () => <Orders page={page} gameType={FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB} />,
          () => <Orders page={page} gameType={FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB_ORDER_CHANNEL} />,
        ]}
      />
    </>
  );
}

function Orders({ gameType, page }: { gameType: FlashOrderGameType; page: OpenPage }) {
  // Kept for the life of the tab, since a new list on each render would lose what was loaded. The
  // game type is read at that moment only, which is enough because each tab mounts its own
  // component with a fixed type.
  const { list, take } = useMemo(() => createOpenOrders(gameType, page), []);
  async function offer(order: OpenOrder) {
    // Tapping an order that is taken or expired does nothing, not even ask. The state is read
    // before the dialog and not again after it, so if the order goes meanwhile, it is up to the
    // request to fail and the catch below to tell.
    if (offerState(order) !== 'available' || !(await confirmTaking(order))) return;
    try {
      await take(order.order!.orderId);
      showLocalizedToast('flash_order_tile_take_success_toast');
    } catch (error) {
      showRequestError(error);
    }
  }
  // The error counts only while the list is in its failed state; otherwise this is false. One
  // failure gets its own view: if it is about another game, the list gives way to a button for
  // adding a skill, because trying again wouldn't help. Other failures are left to the list.
  const failure = list.state.value === 'failed' && list.error.value;
  return (
    <PullRefreshList
      list={list}
      class="size-full"
      instead={
        isOfOtherGame(failure) && (
          <EmptyStateView
            picture="assets/default/empty_orders.webp"
            text={requestErrorText(failure)}
            action={lookupMessage('ladder_players_add_skill_page_title')}
            onAction={() => openPage('ladderPlayers/center/add')}
          />
        )
      }
      empty={<EmptyStateView picture="assets/default/empty_orders.webp" text={lookupMessage('playmate_center_no_taken')} />}
    >
      {(order) => <OrderTile order={order} onTake={() => (isHostOrder(order) ? hear(order) : offer(order))} />}
    </PullRefreshList>
  );
}

/**
 * Repeats the wishes from the tile in the dialog, so that the companion agrees to them knowingly;
 * the remark is not repeated.
 */
async function confirmTaking(order: OpenOrder): Promise<boolean> {
  const sure = await showTwoButtonDialog({
    name: 'take',
    title: lookupMessage('flash_order_dialog_title_text'),
    message: (
      <div class="rounded-card bg-fill px-3 pt-3 pb-1 text-start text-ink">
        <OrderWishes order={order} />
      </div>
    ),
    confirmLabel: lookupMessage('flash_order_tile_button_take'),
  });
  // Just a plain true counts as consent; whatever else the dialog resolves to leaves the order
  // alone.
  return sure === true;
}

/** The customer hears companions in a room before choosing one. */
async function hear({ order }: OpenOrder): Promise<void> {
  const sure = await showTwoButtonDialog({
    message: lookupMessage('flash_order_tile_audio_test_confirm_dialog_content'),
  });
  // Nothing is taken here: agreeing merely opens the room of whoever created the order, and the
  // choice is made there. The order must be present, as its channel is read without a check.
  if (sure) await openRoomByLink(order!.creatorChannelId, { channel_source: ENTERED_FROM_ORDER });
}

/**
 * The keys are the states that offerState returns, so a new state needs a text here. The constant
 * type keeps each value a known message key for lookupMessage.
 */
const buttonTexts = {
  available: 'flash_order_tile_button_take',
  ordered: 'flash_order_tile_button_taked',
  expire: 'flash_order_tile_button_expire',
} as const;

function OrderTile({ order, onTake }: { order: OpenOrder; onTake: () => unknown }) {
  // Read once per render, so that countdown, button look and label agree. An available host order
  // is the one case whose label doesn't come from the table.
  const state = offerState(order);
  return (
    <article class="mx-4 mb-3 rounded-card-small bg-fill p-3">
      <Customer order={order} isOpen={state === 'available'} />
      <OrderWishes order={order} />
      {order.remark && <Row label={lookupMessage('flash_order_tile_other_text')}>{order.remark}</Row>}
      <div class="flex justify-end">
        <CapsuleButton size="medium" look={state === 'available' ? 'accent' : 'outline'} class="text-sm!" onPress={onTake}>
          {lookupMessage(state === 'available' && isHostOrder(order) ? 'flash_order_tile_button_audio_test' : buttonTexts[state])}
        </CapsuleButton>
      </div>
    </article>
  );
}

/** Who wants to play what, and for how long one can still answer */
function Customer({ order: { order, bossUserInfo }, isOpen }: { order: OpenOrder; isOpen: boolean }) {
  const { creatorUid = 0n, expireAt } = order ?? {};
  // The expiry is a server time and is moved to this device's clock before counting. Orders that
  // are no longer open pass 0, which hides the countdown; the hook itself must run in either case
  // to keep the order of hooks.
  const left = useSecondsLeft(isOpen && expireAt ? onThisClock(timestampMs(expireAt)) : 0);
  return (
    <header class="mb-2 flex items-center gap-2">
      <UserAvatar uid={creatorUid} size={32} />
      <span class="flex min-w-0 flex-1 flex-col">
        <span class="flex items-center gap-1 font-semibold text-sm">
          <bdi class="truncate">{bossUserInfo?.nickname}</bdi>
          <GenderSign gender={bossUserInfo?.gender} class="size-4 shrink-0" />
        </span>
        <span class="text-2xs text-ink-quiet">{games.value.find(({ id }) => id === RANKED_GAME)?.localizedName}</span>
      </span>
      {left > 0 && <span class="font-semibold text-danger text-xs tabular-nums">{clockText(left)}</span>}
    </header>
  );
}

/** Whom the customer looks for, and for what kind of game */
function OrderWishes({ order }: { order: OpenOrder }) {
  const wanted = order.gender?.gender;
  // The gender chip is left out when it says little: with no particular gender and two tags, just
  // the tags appear. Without tags it is shown whatever it is, so the row is never empty of chips,
  // and a wish for one gender is shown next to the tags.
  const isForOne =
    wanted === FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_BOY ||
    wanted === FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_GIRL;
  return (
    <>
      <Row label={lookupMessage('flash_order_tile_need')}>
        {(isForOne || !order.tags.length) && <GameTagChip>{order.gender?.genderName?.value}</GameTagChip>}
        {order.tags.map(({ id, name }) => (
          <GameTagChip key={id}>{name?.value}</GameTagChip>
        ))}
      </Row>
      <Game order={order} />
    </>
  );
}

/** What the customer says of the game: rank, lane, heroes. */
function Game({ order: { mlbbTags, lanes, heroes } }: { order: OpenOrder }) {
  // Missing lanes give undefined and an empty list gives an empty text; both are falsy, so the row
  // disappears. The rank row tests a length instead and therefore needs the explicit null, since a
  // bare 0 would be printed.
  const laneNames = lanes?.tags.map(({ localizedName }) => localizedName).join(comma());
  const heroNames = heroes?.heroes.map(({ name }) => name?.value).join(comma());
  return (
    <>
      {mlbbTags?.tags.length ? (
        <Row label={lookupMessage('flash_order_tile_rank_text')}>
          {mlbbTags.tags.map(({ id, icon, localizedName }) => (
            <GameTagChip key={id} icon={icon && <NetworkImageView address={icon} class="size-3" />}>
              {localizedName}
            </GameTagChip>
          ))}
        </Row>
      ) : null}
      {laneNames && <Row label={lookupMessage('flash_order_tile_lane_text')}>{laneNames}</Row>}
      {heroNames && <Row label={lookupMessage('flash_order_tile_hero_text')}>{heroNames}</Row>}
    </>
  );
}

/**
 * Adds the colon itself, so labels are passed without one. The direction is taken from the
 * content, because a remark may be written in another direction than the interface.
 */
const Row = ({ label, children }: { label: string; children: ComponentChildren }) => (
  <div class="mb-2 flex gap-2 text-xs">
    <span class="shrink-0 text-ink-quiet">{label}:</span>
    <span dir="auto" class="flex min-w-0 flex-wrap items-center gap-1">
      {children}
    </span>
  </div>
);
