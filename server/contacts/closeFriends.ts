/*
 * Answers what the app asks about confidants, about the rewards for taking somebody along, and
 * about customers who came to a companion. The lists work alike: a query reads one page of uids
 * with some data, a Map keeps that data by uid, and the profiles fetched for the uids are joined
 * with it again. A bond shows up here only once since is set, so open proposals and invitations
 * stay out. Steps and their names come from unlocks, and the diamonds for them from the rewards
 * module, so the list and the task page agree. The queries written here only read.
 */
import { CloseFriend, TaskType } from '#proto/closefriend/closefriend_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { page, startOf } from '#server/base/paging';
import type { Router, Service } from '#server/base/service';
import { finished } from '#server/companions/orders';
import { named } from '#server/configuration/names';
import { howToMeet, isHost, special } from '#server/hosts/missions';
import { pictureUrl } from '#server/pictures/pictures';
import { isNew, userInfosOf } from '#server/profile/people';
import { tagCollectionsOf } from '#server/profile/tags';
import { closenessOf, levelFor, unlocks } from './intimacy';
import { onlineInfosOf } from './online';
import { earnedWith, earnedWithConfidants, inDiamonds, RETURN_DIAMONDS, rewardFor, wholeReward } from './rewards';

/**
 * Both lists use this as page size and as the step of the offset: the pages start at 0, 20, 40 and
 * so on.
 */
const PAGE = 20;

/**
 * A level without diamonds gives undefined. Callers spread the result into an object, where
 * undefined adds nothing, so such a step has no award fields at all instead of a "+0".
 */
function awardFor(level: number) {
  const diamonds = rewardFor(level);
  return diamonds ? { award: inDiamonds(diamonds), awardHtml: { value: `+${diamonds}` } } : undefined;
}

/** People for a list of whom to write to: whether they are there, in which room, and what they play. */
export function peopleToMeet(service: Service, uids: readonly bigint[], asker: bigint) {
  // Somebody without an entry in this map is still listed, as offline and with 0 for the room. The
  // order of the result is that of userInfosOf.
  const online = new Map(onlineInfosOf(service, uids, asker).map((info) => [info.uid, info]));
  return userInfosOf(service, uids).map((userInfo) => {
    const info = online.get(userInfo.uid);
    return {
      userInfo,
      isOnline: info?.isOnline ?? false,
      channelId: info?.channelOnline?.channel?.channelId ?? 0n,
      tags: tagCollectionsOf(service, userInfo.uid).gameTags[0],
    };
  });
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(CloseFriend.method.getCloseFriendDesc, (_request, context) => ({
    title: { id: 'close_friend_description_title', defaultValue: 'What is a confidant?' },
    sections: [
      { title: { id: 'close_friend_tab_close', defaultValue: 'Confidant' }, description: { id: 'close_friend_intro_content' } },
      {
        title: { id: 'close_friend_tab_task', defaultValue: 'Tasks' },
        description: { defaultValue: unlocks.map(({ level, name }) => `LV.${level} ${named(name, languageOf(context))}`).join('\n') },
      },
    ],
  }));

  // Whom the caller takes along, and who takes them along, the latest first
  router.rpc(CloseFriend.method.getCloseFriendList, ({ loadMore }, context) => {
    const me = callerOf(context);
    const language = languageOf(context);
    const start = startOf(loadMore?.token ?? new Uint8Array(), 0n);
    // The caller may be on either side of a bond, so CASE picks whoever is at the other end, and
    // mentor is read as well to tell later which side the caller is on. One row more than a page
    // is read, so that page can tell whether anything follows.
    const bonds = database.all<{ other: bigint; mentor: bigint }>(
      `SELECT CASE ?1 WHEN mentor THEN uid ELSE mentor END AS other, mentor FROM confidant
       WHERE (mentor = ?1 OR uid = ?1) AND since IS NOT NULL ORDER BY since DESC LIMIT ?2 OFFSET ?3`,
      [me, PAGE + 1, start],
    );
    const { rows, loadMore: token } = page(bonds, PAGE, () => start + BigInt(PAGE));
    // From the other person's uid to the mentor of that bond. A Map keeps the order of insertion,
    // so the uids are handed on with the latest bond first.
    const mentors = new Map(rows.map(({ other, mentor }) => [other, mentor]));
    const people = userInfosOf(service, [...mentors.keys()]);
    return {
      CloseFriendInfoList: people.map(({ uid, nickname, gender }) => {
        const level = levelFor(closenessOf(service, me, uid));
        // Decided for each bond anew, as the same caller can be the mentor in one and the newcomer
        // in another.
        const isMentor = mentors.get(uid) === me;
        // Each step is complete from its own level upwards. In a list with four steps where only
        // the first is reached, the flags are true, false, false, false, and allCompleted below is
        // false.
        const statuses = unlocks.map((unlock) => ({
          taskName: named(unlock.name, language),
          complete: level >= unlock.level,
          iconUrl: pictureUrl(unlock.icon),
          // Only who takes the other along is paid for it.
          ...(isMentor && awardFor(unlock.level)),
        }));
        // A newcomer earns nothing from the bond, so the sum isn't even looked up for them. Zero
        // ends up as an empty text, not as a text about no diamonds.
        const earned = isMentor ? earnedWith(service, me, uid) : 0;
        const award = earned ? inDiamonds(earned) : '';
        return { uid, nickname, gender, task: { statuses, award, allCompleted: statuses.every(({ complete }) => complete) } };
      }),
      nextLoadMore: { token },
      totalCount: Number(
        database.get<{ count: bigint }>('SELECT count(*) AS count FROM confidant WHERE (mentor = ?1 OR uid = ?1) AND since IS NOT NULL', [
          me,
        ])!.count,
      ),
    };
  });

  router.rpc(CloseFriend.method.getUserTotalBenefit, (_request, context) => {
    const benefit = inDiamonds(earnedWithConfidants(service, callerOf(context)));
    return { benefit, benefitHtml: { value: benefit } };
  });

  // What two confidants can reach together, and what newcomers and customers can bring
  router.rpc(CloseFriend.method.getCloseFriendTaskConfig, (_request, context) => {
    const language = languageOf(context);
    // Wraps a single task into a group of its own. The English title and text are also what named
    // takes to find the words in the caller's language; taskName keeps the English title, while
    // titleHtml and label are translated.
    const task = (taskType: TaskType, icon: string, award: string, title: string, text: string) => ({
      taskType,
      list: [
        {
          taskType,
          taskName: title,
          taskIconUrl: pictureUrl(icon),
          award,
          awardHtml: { value: `+${award}` },
          titleHtml: { value: named(title, language) },
          label: named(text, language),
        },
      ],
    });
    // Groups that don't apply are left out by spreading an empty array. A caller who is new and no
    // host gets two groups, the steps and the returning customers; a host who isn't new gets all
    // four.
    return {
      taskConfigGroups: [
        {
          taskType: TaskType.TASK_TYPE_NORMAL,
          list: unlocks.map(({ icon, name, level }) => ({
            taskName: `${level}`,
            taskIconUrl: pictureUrl(icon),
            label: named(name, language),
            ...awardFor(level),
          })),
        },
        // Nobody is given to somebody new to take along.
        ...(isNew(service, callerOf(context))
          ? []
          : [
              task(
                TaskType.TASK_TYPE_NEW_USER,
                'seedling',
                wholeReward,
                'Take a newcomer along',
                'Say hi, talk, and invite them as your confidant. Each step that you reach together brings you diamonds.',
              ),
            ]),
        task(
          TaskType.TASK_TYPE_CUSTOMER,
          'handshake',
          inDiamonds(RETURN_DIAMONDS),
          'Customers who come back',
          'You get this once for each customer who orders from you again.',
        ),
        ...(isHost(service, callerOf(context))
          ? [task(TaskType.TASK_type_SPECIAL, 'glowing-star', `${special.coins} 🪙`, special.name, howToMeet)]
          : []),
      ],
    };
  });

  // Who has hired the caller to play, and how often
  router.rpc(CloseFriend.method.getCustomerList, ({ loadMore }, context) => {
    const me = callerOf(context);
    const start = startOf(loadMore, 0n);
    // Counts finished orders for each customer, whoever ordered last coming first, since max(id)
    // is the latest of their finished orders. The states are written into the query because one
    // placeholder can't stand for a list; they come from the code and not from the request.
    const customers = database.all<{ uid: bigint; orders: bigint }>(
      `SELECT uid, count(*) AS orders FROM companion_order WHERE companion_uid = ? AND state IN (${finished.join()})
       GROUP BY uid ORDER BY max(id) DESC LIMIT ? OFFSET ?`,
      [me, PAGE + 1, start],
    );
    const { rows, loadMore: nextLoadMore } = page(customers, PAGE, () => start + BigInt(PAGE));
    // peopleToMeet knows nothing of orders, so the counts wait here by uid and are put back on the
    // people below. With two finished orders from Ana and a refused one from Ben, this holds one
    // entry, Ana with 2.
    const orders = new Map(rows.map((row) => [row.uid, Number(row.orders)]));
    const people = peopleToMeet(service, [...orders.keys()], me);
    return { customerUserList: people.map((person) => ({ ...person, orderNum: orders.get(person.userInfo.uid) })), nextLoadMore };
  });
}
