import type { MessageInitShape } from '@bufbuild/protobuf';
import { subscribeEvent } from '#core/events';
import { logError, logWarn } from '#core/log';
import { isSlowDevice } from '#core/performance';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval, watch } from '#core/scope';
import { signingOut } from '#core/session';
import { isForeground } from '#platform/foreground';
import { type ActionLogSchema, Base } from '#proto/vemo/base/base_pb';
import { isTrackedValue, type TrackedEvent, type TrackedValues, trackedEvents } from './events';

type Action = MessageInitShape<typeof ActionLogSchema>;

const tag = 'ALTrackManager';
const batchSize = 10;
/** The service takes no longer lists, and who has been without a network for hours has more to tell. */
const mostAtOnce = 500;
const tickMs = 5000;

/** Oldest first. What has been sent leaves only once the server has it. */
const waiting: Action[] = [];
let sinceLastFlush = 0;
let isFlushing = false;

type SharedValues = Readonly<Record<string, string | number>>;
let shared: SharedValues = {};

/** These go with every event from now on, until others take their place: where the person is, for instance. */
export function setSharedValues(values: SharedValues): void {
  shared = values;
}

const conversations: SharedValues[] = [];

/** The same for a page, until it closes: with whom a conversation is, for instance. */
export function nameWhere(values: SharedValues, scope: Scope): void {
  conversations.push(values);
  scope.own(() => void conversations.splice(conversations.indexOf(values), 1));
}

/** Reports something that the person did or saw. Never fails, and never waits for the server. */
export function track(event: TrackedEvent, values: TrackedValues = {}): void {
  if (!trackedEvents.includes(event)) {
    logError(tag, `unknown event "${event}"`);
    return;
  }
  const properties = Object.entries(values).filter(([name, value]) => {
    const isKnown = isTrackedValue(name, value);
    if (!isKnown) logError(tag, `${event}: "${name}" is unknown or of another type`);
    return isKnown;
  });
  const [action = '', ...rest] = event.startsWith('take_') ? event.split(/_(?=app$)/) : event.split('_');
  trackAction({
    action,
    typ: rest.join('_'),
    properties: { ...shared, ...conversations.at(-1), ...Object.fromEntries(properties) },
    createdAt: BigInt(Date.now()),
  });
}

/** Takes an action as the server knows it, from a web page for instance. */
export function trackAction(action: Action): void {
  if (!action.action || !action.typ) {
    logError(tag, 'an action without a name is dropped');
    return;
  }
  waiting.push(action);
  if (++sinceLastFlush >= batchSize) void flush();
}

/** Sends what waits. What can not be sent goes with the next batch. */
export async function flush(): Promise<void> {
  if (isFlushing || waiting.length === 0) return;
  isFlushing = true;
  sinceLastFlush = 0;
  const actions = waiting.slice(0, mostAtOnce);
  try {
    await unaryCall(Base.method.actionLog, { actions }, { silent: true });
    waiting.splice(0, actions.length);
  } catch (error) {
    logWarn(tag, `${actions.length} actions wait for the next try`, error);
  } finally {
    isFlushing = false;
  }
}

/** Sends what has collected every five seconds, on slow devices every thirty, and before the app goes to the background. */
export function startTracking(scope: Scope): void {
  // Nothing that somebody did is told in the name of who signs in next.
  subscribeEvent(signingOut, (waitFor) => waitFor(flush().finally(() => waiting.splice(0))), scope);
  let ticks = 0;
  setScopedInterval(
    scope,
    () => {
      if (++ticks < (isSlowDevice ? 6 : 1)) return;
      ticks = 0;
      void flush();
    },
    tickMs,
  );
  let wasForeground = isForeground.peek();
  watch(scope, () => {
    if (isForeground.value === wasForeground) return;
    wasForeground = isForeground.value;
    track(wasForeground ? 'take_front_app' : 'take_back_app');
    if (!wasForeground) void flush();
  });
}
