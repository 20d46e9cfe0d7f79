import { Code } from '@connectrpc/connect';
import { named } from '#server/configuration/names';
import { pictureUrl } from '#server/pictures/pictures';
import { refusal } from '#server/refusal';
import type { Service } from '#server/service';
import { hasMoved, moveCoins } from '#server/wallet/wallet';

type Asked = Readonly<Record<string, unknown>>;

interface Task {
  id: string;
  name: string;
  icon: string;
  coins: number;
  /** How often it has to be done in a day */
  times: number;
  /** Where in the app one can do it */
  link: string;
  /** Counts how often somebody (?1) has done it since a moment (?2). */
  done: string;
}

/** What brings people together, and a few coins a day. */
const tasks: readonly Task[] = [
  {
    id: 'visit',
    name: 'Visit two rooms',
    icon: 'party-popper',
    coins: 5,
    times: 2,
    link: 'ombrel://main?tab=entertainment',
    done: 'SELECT count(*) AS done FROM room_visit WHERE uid = ?1 AND visited_at >= ?2',
  },
  {
    id: 'write',
    name: 'Write to two people',
    icon: 'speech-balloon',
    coins: 5,
    times: 2,
    link: 'ombrel://fresh_man',
    done: 'SELECT count(DISTINCT receiver) AS done FROM message WHERE sender_kind = 1 AND sender = ?1 AND receiver_kind = 1 AND sent_at >= ?2',
  },
  {
    id: 'post',
    name: 'Post something',
    icon: 'sparkles',
    coins: 10,
    times: 1,
    link: 'ombrel://ugcPostCreater',
    done: 'SELECT count(*) AS done FROM post WHERE uid = ?1 AND created_at >= ?2 AND card_id IS NULL',
  },
  {
    id: 'gift',
    name: 'Give a gift',
    icon: 'wrapped-gift',
    coins: 10,
    times: 1,
    link: 'ombrel://main?tab=entertainment',
    done: 'SELECT count(*) AS done FROM gift_record WHERE sender = ?1 AND at >= ?2',
  },
  {
    id: 'quickChat',
    name: 'Send a quick chat from the voice ball',
    icon: 'green-circle',
    coins: 5,
    times: 1,
    link: 'ombrel://mySettingFloatBall',
    done: 'SELECT count(*) AS done FROM quick_chat_use WHERE uid = ?1 AND used_at >= ?2',
  },
];

const DAY_MS = 86_400_000;
const dayOf = (now: number): number => Math.floor(now / DAY_MS);
const reward = (uid: bigint, day: number, { id }: Task): string => `task ${uid} ${day} ${id}`;

function doneToday({ database, now }: Service, uid: bigint, { done, times }: Task): number {
  const row = database.get<{ done: bigint }>(done, [uid, dayOf(now()) * DAY_MS]);
  return Math.min(times, Number(row?.done ?? 0n));
}

const isOpen = (service: Service, uid: bigint, task: Task) => !hasMoved(service, reward(uid, dayOf(service.now()), task));

/** Whether a reward waits to be taken. */
export const hasReward = (service: Service, uid: bigint): boolean =>
  tasks.some((task) => doneToday(service, uid, task) === task.times && isOpen(service, uid, task));

const texts = ['Tasks of today', 'Take', 'Taken', 'Network error'];

export const describeTasks = (service: Service, uid: bigint, { language }: Asked) => ({
  texts: Object.fromEntries(texts.map((text) => [text, named(text, String(language))])),
  tasks: tasks.map((task) => ({
    id: task.id,
    name: named(task.name, String(language)),
    icon: pictureUrl(task.icon),
    coins: task.coins,
    times: task.times,
    link: task.link,
    done: doneToday(service, uid, task),
    isTaken: !isOpen(service, uid, task),
  })),
});

export function takeReward(service: Service, uid: bigint, { id }: Asked) {
  const task = tasks.find((one) => one.id === id);
  if (!task || doneToday(service, uid, task) < task.times) throw refusal(Code.FailedPrecondition, 'TASK_NOT_DONE', 'This isn’t done yet');
  moveCoins(service, { requestId: reward(uid, dayOf(service.now()), task), to: uid, amount: task.coins, reason: `task ${task.id}` });
  return {};
}
