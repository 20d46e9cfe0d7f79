import { signal } from '@preact/signals';
import { setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { isForeground } from '#platform/foreground';
import type { ChannelConfig } from '#proto/app/configuration_pb';
import { ContributionType } from '#proto/channel/enums_pb';
import { type ChannelOnlineEvent_Enter, EnterToast } from '#proto/channel/presence_pb';
import { parseColour } from '#ui/tell/parseColour';
import type { Ground } from '../ground/ground';
import { roomConfiguration } from '../ground/roomConfiguration';
import { showsRides } from '../tools/effects';

export interface Entrance {
  readonly uid: bigint;
  readonly nickname: string;
  readonly vipLevel: number;
  readonly level: number;
  /** In their first days */
  readonly isNew: boolean;
  /** The two colours of their level */
  readonly colours: readonly (string | undefined)[];
  /** The animation of what they ride on */
  readonly ride?: string;
  /** What the animation leaves room for, by name: the face and the name of who comes */
  readonly content: Readonly<Record<string, string>>;
  /** The picture that goes before a VIP */
  readonly banner?: string;
  /** Their place among the three who gave most in this room this week */
  readonly place?: number;
}

/** No ride may hold up the next entrance for longer. */
const LONGEST_MS = 10_000;
const BANNER_MS = 4_000;
const MOST_WAITING = 5;
const HONOURED = 3;

/** How somebody is celebrated: in the first of the wanted ways that they bring along. Most people just come in, but those who are new. */
export function entranceOf(
  { uid, username, vipLevel, numerical, enterItemList, newUser: isNew }: ChannelOnlineEvent_Enter,
  wanted: readonly EnterToast[],
): Entrance | undefined {
  const items = enterItemList.map(({ item }) => item);
  const given = items.findLast((item) => item.case === 'enterContribution')?.value;
  const place = given?.contributionType === ContributionType.WEEK && given.contributionRank <= HONOURED ? given.contributionRank : 0;
  const kind = wanted.find(
    (type) =>
      (type !== EnterToast.ENTER_TOAST_CONTRIBUTION || place) && enterItemList.some(({ enterToastType }) => enterToastType === type),
  );
  if (kind === undefined) return undefined;
  const { level = 0, startColor = '', endColor = '' } = numerical?.userLevel ?? {};
  const colours = [parseColour(startColor), parseColour(endColor)];
  const person = { uid, nickname: username, vipLevel, level, isNew, colours, content: {} };
  if (kind === EnterToast.ENTER_TOAST_CONTRIBUTION) return { ...person, place };

  const banner = items.findLast((item) => item.case === 'welcomeBanner')?.value.url;
  const mayRide = showsRides() && (banner || kind === EnterToast.ENTER_TOAST_RIDE);
  const ride = mayRide ? items.findLast((item) => item.case === 'enterRide')?.value : undefined;
  if (!banner && !ride?.ride?.url && !isNew) return undefined;
  const parts = Object.entries(ride?.contentJson?.content ?? {}).map(([name, { content }]) => [name, content]);
  return { ...person, banner, ride: ride?.ride?.url, content: Object.fromEntries(parts) };
}

const wantedBy = (configuration: ChannelConfig | undefined): EnterToast[] =>
  [...(configuration?.enterToastItemList ?? [])]
    .sort((one, other) => one.priority - other.priority)
    .map(({ enterToastType }) => enterToastType as number);

/** Those whose coming is celebrated, one after the other. */
export function createEntrances({ game, isClean, on, scope }: Pick<Ground, 'game' | 'isClean' | 'on' | 'scope'>) {
  const current = signal<Entrance | undefined>();
  const waiting: Entrance[] = [];
  let wanted: readonly EnterToast[] = [];
  let watchdog = () => {};
  void roomConfiguration().then((configuration) => {
    wanted = wantedBy(configuration);
  });

  function next(): void {
    watchdog();
    current.value = waiting.shift();
    if (current.peek()) watchdog = setScopedTimeout(scope, next, current.peek()?.ride ? LONGEST_MS : BANNER_MS);
  }

  on('channelOnlineEvent', ({ event }) => {
    if (event.case !== 'enter' || event.value.uid === currentUserId.peek() || isClean.peek() || !isForeground.peek()) return;
    if (game.isRunning.peek()) return; // nobody drives over a board on which people play
    const entrance = entranceOf(event.value, wanted);
    if (!entrance || waiting.length >= MOST_WAITING || waiting.some(({ uid }) => uid === entrance.uid)) return;
    waiting.push(entrance);
    if (!current.peek()) next();
  });

  return { current, finish: next };
}
