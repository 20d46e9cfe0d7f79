/*
 * Holds the state and the course of a quick order, apart from any view. `createWishes` keeps what
 * the customer asks for; `createQuickOrder` loads what can be asked, sends it and follows the
 * result. A new order and one found running on load both go through `follow`, which starts a
 * countdown and polls for offers within a scope of their own. `stop` ends that round and clears
 * its traces, whether the order was cancelled, ran out or is no longer matching.
 */
import { computed, signal } from '@preact/signals';
import { clockText, twoDigits } from '#core/clock';
import { secondsUntil } from '#core/countdown';
import { logInfo, logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { comma } from '#l10n';
import type { Tag } from '#proto/core/tags/tag_pb';
import {
  type CreateFlashOrderResp,
  FlashOrderGameType,
  type FlashOrderMatchConfig,
  FlashOrderMatchStatus,
  FlashOrderSelectorGender,
  type FlashOrderSelectorGroup,
  type FlashOrderSelectorGroupTag,
  FlashOrderSelectorGroupTagType,
  type FlashOrderSelectorHero,
  FlashOrderService,
  type MatchingFlashOrder,
  type MatchingFlashOrderMetadata,
} from '#proto/gameaccompany/flashorder/flashorder_pb';
import { keepRunningId } from './runningId';

/**
 * The wait used when the server's interval is under one second, which would otherwise make the
 * polling run almost without pause.
 */
const LONGEST_POLL_SECONDS = 100;
const UNLIMITED = FlashOrderSelectorGroupTagType.FLASH_ORDER_SELECTOR_GROUP_TAG_TYPE_UNLIMITED;
const MATCHING = FlashOrderMatchStatus.FLASH_ORDER_MATCH_STATUS_MATCHING;

/** What kind of companion somebody wishes for. Each gender keeps its own requirements. */
export function createWishes() {
  const groups = signal<readonly FlashOrderSelectorGroup[]>([]);
  const gender = signal(FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_UNKNOWN);
  // Maps are replaced, never changed in place, because a signal tells its readers only when it
  // gets a new value.
  const chosen = signal<ReadonlyMap<FlashOrderSelectorGender, readonly FlashOrderSelectorGroupTag[]>>(new Map());
  const ranks = signal<readonly Tag[]>([]);
  const lanes = signal<readonly Tag[]>([]);
  const heroes = signal<readonly FlashOrderSelectorHero[]>([]);
  const remark = signal('');

  // Undefined until groups have been offered, or if none has the current gender.
  const group = computed(() => groups.value.find((one) => one.gender?.gender === gender.value));
  const requirements = computed(() => chosen.value.get(gender.value) ?? []);

  /** At least one requirement stays, and "anything goes" stands alone. */
  function toggle(tag: FlashOrderSelectorGroupTag) {
    // Tags are compared by type. With A and B chosen, tapping A leaves B, and tapping C gives A,
    // B, C.
    const before = requirements.peek();
    let next = before.filter(({ type }) => type !== tag.type);
    // An unchanged length means the tag was not chosen, so it is added. Only tags on the same side
    // of "unlimited" are kept: tapping it on A, B leaves it alone, and tapping A afterwards
    // removes it again.
    if (next.length === before.length) next = [...next.filter(({ type }) => (type === UNLIMITED) === (tag.type === UNLIMITED)), tag];
    // Tapping the last remaining tag leaves nothing in `next`, so nothing is written and the tag
    // stays chosen.
    if (next.length) chosen.value = new Map(chosen.peek()).set(gender.peek(), next);
  }

  /** Begins with what is known; what isn't said stays as it is. */
  function fill({ gender: wanted, tags, mlbbTags, lanes: ways, heroes: players, remark: words }: MatchingFlashOrderMetadata) {
    // A gender that isn't offered is ignored along with its tags, since no chip could show it.
    // This is why `offer` has to run before `fill`.
    if (wanted && groups.peek().some((one) => one.gender?.gender === wanted.gender)) {
      gender.value = wanted.gender;
      if (tags.length) chosen.value = new Map(chosen.peek()).set(wanted.gender, tags);
    }
    // Ranks, lanes and heroes are replaced when their message is present, even if its list is
    // empty. An empty remark, in contrast, counts as not said.
    if (mlbbTags) ranks.value = mlbbTags.tags;
    if (ways) lanes.value = ways.tags;
    if (players) heroes.value = players.heroes;
    if (words) remark.value = words;
  }

  /** What can be wished for of each gender; the first of it is, until the person says otherwise. */
  function offer(given: readonly FlashOrderSelectorGroup[]) {
    groups.value = given;
    // Starts every gender with its first tag, or with an empty list if it has none, and discards
    // earlier requirements. A group without a gender is filed under the current one.
    chosen.value = new Map(given.map((one) => [one.gender?.gender ?? gender.peek(), one.tags.slice(0, 1)]));
  }

  return { groups, gender, group, requirements, offer, toggle, fill, ranks, lanes, heroes, remark };
}

/** A quick order: companions are asked all at once, and who is free offers to play. */
export function createQuickOrder(scope: Scope) {
  const wishes = createWishes();
  const catalogue = signal<readonly FlashOrderSelectorHero[]>([]);
  const companionsOnline = signal(0);
  const state = signal<'loading' | 'ready' | 'failed'>('loading');
  const failure = signal<unknown>(undefined);
  const matching = signal<MatchingFlashOrder | undefined>(undefined);
  const secondsLeft = signal(0);
  // The scope of the round being followed; it owns the countdown and the next poll, so ending it
  // ends both.
  let running: Scope | undefined;

  async function load() {
    state.value = 'loading';
    try {
      const { selector, matchingFlashOrder, companionNum } = await unaryCall(
        FlashOrderService.method.getFlashOrderPage,
        {},
        { silent: true },
      );
      // The order matters: the groups come first, then the first group's gender as the default,
      // and last the wishes of a running order, which may override both.
      wishes.offer(selector?.groups ?? []);
      wishes.gender.value = wishes.groups.value[0]?.gender?.gender ?? wishes.gender.value;
      catalogue.value = selector?.heroes?.heroes ?? [];
      companionsOnline.value = companionNum;
      state.value = 'ready';
      if (matchingFlashOrder?.metadata) wishes.fill(matchingFlashOrder.metadata);
      // The page's answer brings no polling settings, so the default interval applies to an order
      // that was already running.
      if (matchingFlashOrder?.order) follow(matchingFlashOrder, undefined);
    } catch (error) {
      logWarn('quick_order', 'the page has not come', error);
      failure.value = error;
      state.value = 'failed';
    }
  }

  // Ends the round on this device only; the server is told by `cancel`. It can be called with
  // nothing running.
  function stop() {
    running?.end();
    running = undefined;
    matching.value = undefined;
    keepRunningId('');
  }

  function follow(order: MatchingFlashOrder, config: FlashOrderMatchConfig | undefined) {
    // Ends an earlier round first, so that two never poll side by side. As this also clears the
    // remembered id, the new id must be stored after it.
    stop();
    const round = scope.child('matching');
    running = round;
    matching.value = order;
    // Without a remaining time from the server, 300 seconds are assumed.
    const endsAt = Date.now() + Number(order.expireIn?.seconds ?? 300n) * 1000;
    const left = secondsUntil(() => endsAt, round);
    round.own(
      left.subscribe((seconds) => {
        secondsLeft.value = seconds;
        // The microtask lets the synchronous code finish first, including the setup below if the
        // very first value is already 0. By then the round may have ended, hence the check. If the
        // server can't be told, the round is still stopped here, so that the page doesn't hang at
        // zero.
        if (!seconds) queueMicrotask(() => round.ended || void cancel().catch(() => stop()));
      }),
    );
    const { orderId } = order.order!;
    keepRunningId(orderId);
    async function poll() {
      try {
        const { matchingFlashOrder } = await unaryCall(FlashOrderService.method.getFlashOrderMatch, { orderId }, { silent: true });
        // The round can end while the request is under way. Without this check a late answer would
        // bring back a cancelled order or overwrite the one that replaced it.
        if (round.ended) return;
        // Any other status ends the round, and so does an answer without an order. Returning here
        // also means that no further poll is planned.
        if (matchingFlashOrder?.order?.status !== MATCHING) return stop();
        matching.value = matchingFlashOrder;
      } catch (error) {
        // A failed poll is only logged, and the next is planned as usual, so one lost request
        // doesn't end the order.
        logWarn('quick_order', 'who has offered is not known', error);
      }
      pollLater();
    }
    const pollLater = () => {
      // No setting gives 3 seconds, a setting of 5 gives 5000 ms, and a setting of 0 gives the
      // long wait of 100 seconds. Each wait starts after the previous answer, so the requests of a
      // round don't overlap.
      const seconds = Number(config?.clientPollInterval?.seconds ?? 3n);
      setScopedTimeout(round, () => void poll(), (seconds < 1 ? LONGEST_POLL_SECONDS : seconds) * 1000);
    };
    pollLater();
  }

  /** Asks the companions. With a room, they come there to be heard first. */
  async function send(channelId = 0n): Promise<CreateFlashOrderResp> {
    const { gender, group, requirements, ranks, lanes, heroes, remark } = wishes;
    // Empty lists are sent as absent, not as empty messages. The room decides the game type: `0n`
    // makes a plain order, any other id an order for that room. Errors are left to the caller, and
    // the wishes stay untouched.
    const answer = await unaryCall(
      FlashOrderService.method.createFlashOrder,
      {
        gender: group.peek()?.gender ?? { gender: gender.peek() },
        tags: [...requirements.peek()],
        mlbbTags: ranks.peek().length ? { tags: [...ranks.peek()] } : undefined,
        lanes: lanes.peek().length ? { tags: [...lanes.peek()] } : undefined,
        heroes: heroes.peek().length ? { heroes: [...heroes.peek()] } : undefined,
        remark: remark.peek(),
        channelId,
        gameType: channelId ? FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB_ORDER_CHANNEL : FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB,
      },
      { once: true, signal: scope.signal },
    );
    if (answer.order) follow(answer.order, answer.config);
    return answer;
  }

  async function cancel(): Promise<void> {
    const orderId = matching.peek()?.order?.orderId;
    logInfo('quick_order', `will cancel matchId ${orderId}`);
    // The server comes first: if it refuses, `stop` is not reached, the round goes on, and the
    // caller gets the error.
    if (orderId) await unaryCall(FlashOrderService.method.cancelOrder, { orderId });
    stop();
  }

  return { wishes, catalogue, companionsOnline, state, failure, matching, secondsLeft, load, send, cancel };
}

export type QuickOrder = ReturnType<typeof createQuickOrder>;

/** What was wished for, in one line. */
export const wishesText = ({ metadata }: MatchingFlashOrder): string =>
  [
    metadata?.gender?.genderName?.value,
    ...(metadata?.tags.map(({ name }) => name?.value) ?? []),
    ...(metadata?.mlbbTags?.tags.map(({ localizedName }) => localizedName) ?? []),
  ]
    .filter(Boolean)
    .join(comma());

/** "0:05" is written "00:05", but "1:05" stays. */
export function countdownText(seconds: number): string {
  // Minutes are not carried into hours: 65 gives "1:05" and 3600 gives "60:00".
  return seconds < 60 ? clockText(seconds) : `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`;
}
