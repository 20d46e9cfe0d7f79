/*
 * Pays hosts coins for conversations with people who are new to them, and answers the app's
 * questions about it. `countWords` is the way in: it finds or begins the mission of a host and a
 * peer, raises a counter in its `host_mission` row and hands the row, read afresh, to `pay`, which
 * settles the finished steps. Past payments then decide about the weekly reward, so their reasons
 * and request ids must keep their form. The routes only read this state and work out progress and
 * time left at each request.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { PeerType } from '#proto/messenger/peer_pb';
import { PopupScene } from '#proto/topic_channel/popups_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import {
  AnchorWorkerActionAction as Action,
  AnchorWorkerActionMessageSchema,
  AnchorWorkerApi,
  type AnchorWorkerChatProgressSchema,
  AnchorWorkerTaskStatus as Status,
} from '#proto/vemo/hostmanager/hostmanager_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { hasMoved, moveCoins } from '#server/wallet/wallet';
import { webLink } from '#server/web/webLink';

export const hostCentre = '/omcCommonality/ac-guild/?spark=1&fullScreen=2';
/** The account "Spark missions" in the list of chats */
export const MISSIONS = { type: PeerType.SYSTEM, id: 40000n };

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const WEEK = 7 * DAY;
/**
 * Measured from the beginning of a mission, not by the clock on the wall: one that begins at 14:00
 * has its "night" behind it at 22:00.
 */
const NIGHT = 8 * HOUR;
/** So many people a day can become a mission. */
const A_DAY = 5;
const ENOUGH = 10;

/**
 * A row of `host_mission`. Numbers come out of the database as bigint, so times go through
 * `Number` before they are added to the constants above.
 */
interface Mission {
  id: bigint;
  host: bigint;
  peer: bigint;
  since: bigint;
  said: bigint;
  heard: bigint;
  said_later: bigint;
  heard_later: bigint;
  /**
   * JSON list of the ids of paid steps, such as ["meet","talk"]; a new row starts with an empty
   * list.
   */
  done: string;
}

interface Step {
  /**
   * Goes into `done`, into the request id and into the reason of the payment. `metThisWeek` looks
   * for the reason "mission talk", so renaming that step would stop the weekly count, and a
   * renamed step would look unpaid in missions that have it in `done`.
   */
  id: string;
  name: string;
  coins: number;
  /** How long it can be done, from the first words on */
  within: number;
  /**
   * Looks at the counters alone; `pay` checks the time limit.
   */
  isDone(mission: Mission): boolean;
}

/** What a host does with somebody who is new to them. It takes two: nothing counts that stays without an answer. */
export const steps: readonly Step[] = [
  { id: 'meet', name: 'Exchange first words', coins: 5, within: DAY, isDone: ({ said, heard }) => said > 0 && heard > 0 },
  {
    id: 'talk',
    name: 'Write to each other ten times',
    coins: 5,
    within: DAY,
    // Each side needs ten: 30 messages from the host and 9 from the other are not enough.
    isDone: ({ said, heard }) => said >= ENOUGH && heard >= ENOUGH,
  },
  {
    id: 'return',
    name: 'Write to each other again after a night',
    coins: 10,
    within: 3 * DAY,
    // With the limit of three days, this leaves the time from 8 to 72 hours after the beginning.
    isDone: ({ said_later, heard_later }) => said_later > 0 && heard_later > 0,
  },
];
/**
 * Three days, from the step "return". A mission counts as running until its longest step is over.
 */
const LONGEST = Math.max(...steps.map(({ within }) => within));
/**
 * 5 + 5 + 10 = 20. The weekly reward is not part of it.
 */
const ALL_COINS = steps.reduce((sum, { coins }) => sum + coins, 0);

/** What comes on top for those who meet many */
export const special = { name: 'Talk with five new people in a week', people: 5, coins: 50 };

/** Weeks begin on Monday; the first day of 1970 was a Thursday. */
export const weekStart = (now: number) => Math.floor((now + 3 * DAY) / WEEK) * WEEK - 3 * DAY;

export const howToMeet = 'People who are new to you write by themselves. You can also write first: a mission begins when they answer.';

export const isHost = ({ database }: Service, uid: bigint): boolean =>
  Boolean(database.get('SELECT 1 FROM agency_member WHERE uid = ?', [uid]));

const doneIn = ({ done }: Mission): string[] => JSON.parse(done);
/**
 * With "meet" and "talk" done this gives 5 + 5 = 10.
 */
const coinsOf = (mission: Mission): number => steps.reduce((sum, { id, coins }) => sum + (doneIn(mission).includes(id) ? coins : 0), 0);

const missionWith = ({ database }: Service, host: bigint, peer: bigint) =>
  database.get<Mission>('SELECT * FROM host_mission WHERE host = ? AND peer = ?', [host, peer]);

/** Those that still run or have just ended, the latest first */
export const missionsOf = ({ database, now }: Service, host: bigint): Mission[] =>
  database.all<Mission>(
    'SELECT * FROM host_mission WHERE host = ?1 AND since > ?2 AND peer NOT IN (SELECT other FROM apart WHERE uid = ?1) ORDER BY since DESC, id DESC',
    [host, now() - LONGEST],
  );

/** With how many people the host has talked this week, as far as it counts for the special reward */
export function metThisWeek({ database, now }: Service, host: bigint): number {
  // The week starts on Monday at 0:00 UTC. For day 4 of 1970, a Monday, `weekStart` gives floor((4
  // + 3) / 7) * 7 - 3 = 4, the same day; for day 3 it gives -3, the Monday before. A count always
  // returns a row, hence the `!`.
  const { met } = database.get<{ met: bigint }>(
    `SELECT count(*) AS met FROM payment WHERE to_uid = ? AND at >= ? AND reason = 'mission talk'`,
    [host, weekStart(now())],
  )!;
  // Eight people still give 5, so progress never goes beyond what the reward asks for.
  return Math.min(special.people, Number(met));
}

/** What hosts have got for their missions since a moment */
export const earnedSince = ({ database }: Service, host: bigint, since = 0): number =>
  Number(
    database.get<{ coins: bigint }>(
      "SELECT coalesce(sum(amount), 0) AS coins FROM payment WHERE to_uid = ? AND at >= ? AND reason LIKE 'mission %'",
      [host, since],
    )!.coins,
  );

export function tellHost(service: Service, uid: bigint, action: Action, peerUid = 0n): void {
  service.pushToUser(uid, AnchorWorkerActionMessageSchema, { uid, peerUid, action });
}

/** A mission begins when a host hears from somebody with whom they have never talked before today. */
function begin(service: Service, host: bigint, peer: bigint): boolean {
  const { database, now } = service;
  // The last 24 hours, not the calendar day. Both the limit of new missions and the question who
  // is new depend on it.
  const today = now() - DAY;
  const { missions } = database.get<{ missions: bigint }>('SELECT count(*) AS missions FROM host_mission WHERE host = ? AND since > ?', [
    host,
    today,
  ])!;
  // Words of the last 24 hours do not make somebody known, otherwise a host who wrote first could
  // never get a mission from the answer.
  const known = database.get(
    `SELECT 1 FROM message WHERE receiver_kind = ?3 AND said AND sent_at <= ?4
       AND ((receiver = ?1 AND sender = ?2) OR (receiver = ?2 AND sender = ?1)) LIMIT 1`,
    [host, peer, PeerType.USER, today],
  );
  // No mission begins between two hosts. Somebody turned away because of the daily limit gets
  // another chance with their next message, as long as nothing between the two is a day old by
  // then.
  if (missions >= A_DAY || known || isHost(service, peer)) return false;
  // The host may have written first.
  const { said } = database.get<{ said: bigint }>(
    'SELECT count(*) AS said FROM message WHERE receiver = ? AND sender = ? AND receiver_kind = ? AND said',
    [peer, host, PeerType.USER],
  )!;
  // `heard` starts at 0 because `countWords` adds the present message right after. If the host
  // wrote twice before the answer, the row starts with said 2, heard 0 and becomes 2 and 1, which
  // completes "meet".
  database.run('INSERT INTO host_mission (host, peer, since, said, heard) VALUES (?, ?, ?, ?, 0)', [host, peer, now(), said]);
  tellHost(service, host, Action.Action_NewUserTask, peer);
  return true;
}

/** Names the payment of this week's special reward. */
const weekReward = ({ now }: Service, host: bigint): string => `mission week ${host} ${weekStart(now())}`;

function pay(service: Service, mission: Mission): void {
  const { host, since } = mission;
  const { database, now } = service;
  const before = doneIn(mission);
  // A step must be unpaid, within its time and fulfilled. Several can be fresh at once, and a step
  // fulfilled too late is never paid.
  const fresh = steps.filter(({ id, within, isDone }) => !before.includes(id) && now() < Number(since) + within && isDone(mission));
  if (!fresh.length) return;
  const done = JSON.stringify([...before, ...fresh.map(({ id }) => id)]);
  // Without this, the next message would find the same steps fresh and come to their payment
  // again.
  database.run('UPDATE host_mission SET done = ? WHERE id = ?', [done, mission.id]);
  for (const { id, coins } of fresh)
    moveCoins(service, { requestId: `mission ${mission.id} ${id}`, to: host, amount: coins, reason: `mission ${id}` });
  const requestId = weekReward(service, host);
  // Asked after the loop, so that a talk paid just now can be the fifth. The count stays at five
  // for the rest of the week, and `hasMoved` keeps the sixth talk from bringing the reward again.
  if (metThisWeek(service, host) < special.people || hasMoved(service, requestId)) return;
  moveCoins(service, { requestId, to: host, amount: special.coins, reason: 'mission week' });
}

/** Counts what somebody has written to somebody, where one of them is a host. */
export function countWords(service: Service, sender: bigint, receiver: bigint): void {
  const { database, now } = service;
  // Each message is looked at from both ends: it is "said" for a host who sends it and "heard" for
  // a host who receives it.
  for (const [host, peer, column] of [
    [sender, receiver, 'said'],
    [receiver, sender, 'heard'],
  ] as const) {
    if (!isHost(service, host)) continue;
    // Only a message to the host can begin a mission. What the host writes before that is left out
    // here and added up later by `begin`.
    if (!missionWith(service, host, peer) && (column === 'said' || !begin(service, host, peer))) continue;
    // The column name comes from the fixed pairs above, never from a request. In SQLite a
    // comparison yields 0 or 1, so the "later" counter rises only from 8 hours after the beginning
    // on.
    database.run(
      `UPDATE host_mission SET ${column} = ${column} + 1, ${column}_later = ${column}_later + (?3 >= since + ${NIGHT}) WHERE host = ?1 AND peer = ?2`,
      [host, peer, now()],
    );
    // Read again, since `pay` must see the counters after the update. The row exists: it was found
    // or has just been inserted.
    pay(service, missionWith(service, host, peer)!);
  }
}

/**
 * Never below zero. Callers take 0n, which is falsy, as the sign that the time is over.
 */
const leftOf = ({ now }: Service, { since }: Mission, within: number): bigint => BigInt(Math.max(0, Number(since) + within - now()));

export const progressOf = (service: Service, mission: Mission): MessageInitShape<typeof AnchorWorkerChatProgressSchema> => ({
  coinTotal: BigInt(ALL_COINS),
  coinCurrent: BigInt(coinsOf(mission)),
  validityMs: leftOf(service, mission, LONGEST),
});

/**
 * Removes the missions of both roles, those the person had as a host and those others had with
 * them.
 */
export function forgetMissions({ database }: Service, uid: bigint): void {
  database.run('DELETE FROM host_mission WHERE host = ?1 OR peer = ?1', [uid]);
}

export function routes(router: Router, service: Service) {
  router.rpc(AnchorWorkerApi.method.isAnchorWorker, (_request, context) => {
    const uid = callerOf(context);
    const reminded = Boolean(service.database.get('SELECT 1 FROM host_visit WHERE uid = ?', [uid]));
    return { isAnchorWorker: isHost(service, uid), reminded };
  });

  // Who has met many this week is congratulated at home.
  router.rpc(TopicChannel.method.getPopupConfigs, (_request, context) => {
    // The request id of the payment is also the id of the popup: it stays the same all week and
    // changes on Monday. Before the reward is paid there is no popup.
    const id = weekReward(service, callerOf(context));
    if (!hasMoved(service, id)) return {};
    return {
      configs: [
        {
          id,
          scene: PopupScene.POPUP_SCENE_ANCHOR_AWARD,
          title: { id: 'championship_finish_task_dialog_title', defaultValue: 'Congratulations!' },
          content: { defaultValue: `${named(special.name, languageOf(context))}\n+${special.coins} 🪙` },
          btnTitle: { id: 'home_spark_dialog_button', defaultValue: 'Go Check It Out' },
          redirectUrl: webLink(hostCentre),
        },
      ],
    };
  });

  // The account that tells of missions stands first.
  router.rpc(AnchorWorkerApi.method.getAnchorWorkerChatList, (_request, context) => {
    const uid = callerOf(context);
    if (!isHost(service, uid)) return {};
    const peers = missionsOf(service, uid).map(({ peer }) => ({ uid: peer }));
    return { chatList: [{ uid: MISSIONS.id }, ...peers], officialUid: MISSIONS.id };
  });

  router.rpc(AnchorWorkerApi.method.getAnchorWorkerChatPedant, ({ peerUid }, context) => {
    const uid = callerOf(context);
    const mission = isHost(service, uid) ? missionWith(service, uid, peerUid) : undefined;
    if (!mission) return {};
    const progress = progressOf(service, mission);
    return { progress, taskProgressId: mission.id, isShow: Boolean(progress.validityMs) };
  });

  router.rpc(AnchorWorkerApi.method.getAnchorWorkerChatDetail, ({ peerUid }, context) => {
    const mission = missionWith(service, callerOf(context), peerUid);
    if (!mission) return {};
    const done = doneIn(mission);
    return {
      progress: progressOf(service, mission),
      tasks: steps.map(({ id, name, coins, within }) => {
        // Each step has its own time. After 30 hours "meet" and "talk" have 0 left and are expired
        // unless paid, while "return" still has 42 hours. A paid step stays finished whatever the
        // time.
        const validityMs = leftOf(service, mission, within);
        const highlight = `+${coins}`;
        return {
          status: done.includes(id)
            ? Status.AnchorWorkerTaskStatus_Finished
            : validityMs
              ? Status.AnchorWorkerTaskStatus_Running
              : Status.AnchorWorkerTaskStatus_Expired,
          title: named(name, languageOf(context)),
          description: { content: `${highlight} 🪙`, highlight },
          validityMs: done.includes(id) ? 0n : validityMs,
        };
      }),
    };
  });
}
