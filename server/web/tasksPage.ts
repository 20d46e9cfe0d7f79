/*
 * Daily tasks with small rewards, in two lists: general ones paid in coins and team ones paid in
 * amethysts. Nothing stores progress here: each task carries an SQL query that counts today's rows
 * in the tables of the feature itself. Whether a reward was taken is read from the wallet, by a
 * request ID made of person, day and task. describeTasks shows all this, takeReward pays, and
 * rewardedTasks finds what is done but not yet taken.
 */
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { MicMode } from '#proto/core/enums_pb';
import type { Question } from '#server/base/json';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { dayOf } from '#server/base/weeks';
import { named, textsIn } from '#server/configuration/names';
import { pictureUrl } from '#server/pictures/pictures';
import { type Currency, hasMoved, moveCoins } from '#server/wallet/wallet';

interface Task {
  /**
   * Becomes part of the wallet's request ID and must differ across both lists, as takeReward finds
   * a task by it alone.
   */
  id: string;
  name: string;
  icon: string;
  amount: number;
  /** How often it has to be done in a day */
  times: number;
  /** Where in the app one can do it */
  link: string;
  /** Counts how often somebody (?1) has done it since a moment (?2). */
  done: string;
}

/** What brings people together, and a few coins a day. */
const daily: readonly Task[] = [
  {
    id: 'visit',
    name: 'Visit two rooms',
    icon: 'party-popper',
    amount: 5,
    times: 2,
    link: 'ombrel://main?tab=entertainment',
    done: 'SELECT count(*) AS done FROM room_visit WHERE uid = ?1 AND visited_at >= ?2',
  },
  {
    id: 'write',
    name: 'Write to two people',
    icon: 'speech-balloon',
    amount: 5,
    times: 2,
    link: 'ombrel://fresh_man',
    done: 'SELECT count(DISTINCT receiver) AS done FROM message WHERE sender_kind = 1 AND sender = ?1 AND receiver_kind = 1 AND sent_at >= ?2',
  },
  {
    id: 'post',
    name: 'Post something',
    icon: 'sparkles',
    amount: 10,
    times: 1,
    link: 'ombrel://ugcPostCreater',
    done: 'SELECT count(*) AS done FROM post WHERE uid = ?1 AND created_at >= ?2 AND card_id IS NULL',
  },
  {
    id: 'gift',
    name: 'Give a gift',
    icon: 'wrapped-gift',
    amount: 10,
    times: 1,
    link: 'ombrel://main?tab=entertainment',
    done: 'SELECT count(*) AS done FROM gift_record WHERE sender = ?1 AND at >= ?2',
  },
  {
    id: 'quickChat',
    name: 'Send a quick chat from the voice ball',
    icon: 'studio-microphone',
    amount: 5,
    times: 1,
    link: 'ombrel://mySettingFloatBall',
    done: 'SELECT count(*) AS done FROM quick_chat_use WHERE uid = ?1 AND used_at >= ?2',
  },
];

/** What brings players into a team. */
const ofTeams: readonly Task[] = [
  {
    id: 'team',
    name: 'Visit two team rooms',
    icon: 'video-game',
    amount: 3,
    times: 2,
    link: 'ombrel://home/channel_list?tab=201',
    done: `SELECT count(*) AS done FROM room_visit JOIN room ON room.id = room_id
      WHERE room_visit.uid = ?1 AND visited_at >= ?2 AND mic_mode = ${MicMode.HIGH_AUDIO_QUALITY_MODE}`,
  },
  {
    id: 'praise',
    name: 'Praise somebody you played with',
    icon: 'thumbs-up',
    amount: 2,
    times: 1,
    link: 'ombrel://home/channel_list?tab=201',
    done: 'SELECT count(*) AS done FROM praise WHERE by_uid = ?1 AND at >= ?2',
  },
  {
    id: 'tournament',
    name: 'Play the tournament',
    icon: 'trophy',
    amount: 5,
    times: 1,
    link: 'ombrel://championship',
    done: 'SELECT count(*) AS done FROM champion_played WHERE uid = ?1 AND begins_at >= ?2',
  },
];

/**
 * The currency is what the wallet moves; the picture is what the page gets to show for it, so
 * amethysts appear as a crystal ball.
 */
const lists: Readonly<Record<string, { title: string; tasks: readonly Task[]; currency: Currency; picture: string }>> = {
  daily: { title: 'Tasks of today', tasks: daily, currency: 'coin', picture: 'coin' },
  team: { title: 'Tasks for teams', tasks: ofTeams, currency: 'amethyst', picture: 'crystal-ball' },
};
/**
 * Anything unknown, or nothing at all, gives the daily list. Looking at own keys only keeps a name
 * like "toString" from finding an inherited member.
 */
const listOf = (name: unknown) => (Object.hasOwn(lists, String(name)) ? lists[String(name)]! : lists.daily!);

/**
 * For example "task 42 20000 visit". The day in it opens the task again the next day. Payment and
 * check must build the same text, or rewards already taken would look open.
 */
const reward = (uid: bigint, day: number, { id }: Task): string => `task ${uid} ${day} ${id}`;

/**
 * Caps the count at what is needed: five visits for a task of two give 2. Callers can therefore
 * compare with times directly.
 */
function doneToday({ database, now }: Service, uid: bigint, { done, times }: Task): number {
  // The moment is the start of today: the day's number times the milliseconds of a day.
  const row = database.get<{ done: bigint }>(done, [uid, dayOf(now()) * DAY_MS]);
  return Math.min(times, Number(row?.done ?? 0n));
}

/**
 * Open only means that today's reward wasn't paid; the task needn't be done.
 */
const isOpen = (service: Service, uid: bigint, task: Task) => !hasMoved(service, reward(uid, dayOf(service.now()), task));

/** What somebody has done today without taking the reward for it */
export const rewardedTasks = (service: Service, uid: bigint, list: 'daily' | 'team' = 'daily'): readonly Task[] =>
  listOf(list).tasks.filter((task) => doneToday(service, uid, task) === task.times && isOpen(service, uid, task));
export const waitingRewards = (...which: Parameters<typeof rewardedTasks>): number => rewardedTasks(...which).length;

const texts = ['Take', 'Taken', 'Network error'] as const;

/**
 * The title is sent translated on its own and also among the texts.
 */
export function describeTasks(service: Service, uid: bigint, { language, list }: { language: string; list?: unknown }) {
  const { title, tasks, picture } = listOf(list);
  return {
    title: named(title, language),
    texts: textsIn(language, [title, ...texts]),
    tasks: tasks.map((task) => ({
      id: task.id,
      name: named(task.name, language),
      icon: pictureUrl(task.icon),
      amount: task.amount,
      currency: picture,
      times: task.times,
      link: task.link,
      done: doneToday(service, uid, task),
      isTaken: !isOpen(service, uid, task),
    })),
  };
}

export function takeReward(service: Service, uid: bigint, { id }: Question<'id'>) {
  // An ID in neither list falls back to the daily one, finds no task there and is refused below.
  const { currency, tasks } = Object.values(lists).find((list) => list.tasks.some((one) => one.id === id)) ?? lists.daily!;
  const task = tasks.find((one) => one.id === id);
  // Counts again on the server, so the page's own view of progress doesn't matter.
  if (!task || doneToday(service, uid, task) < task.times) throw refusal(Code.FailedPrecondition, 'TASK_NOT_DONE', 'This isn’t done yet');
  const requestId = reward(uid, dayOf(service.now()), task);
  // Moves the amount under the ID that isOpen looks for, which is what marks the task as taken.
  moveCoins(service, { requestId, to: uid, amount: task.amount, currency, reason: `task ${task.id}` });
  return {};
}
