/*
 * Turns a day's gifts in a room into treasure boxes that fill one after the other, and hands out
 * prizes when one is full. How full they are is worked out anew from room_hour each time; what is
 * stored is the opening of a box, in room_box. fillBoxes opens whatever is full and draws the
 * prizes at once, while box_prize holds back the news of them until tellPrizes finds it due. Both
 * fillBoxes and boxesOf read the database, so a gift counts here only once it is recorded there.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { DAY_MS } from '#core/clock';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import type { BoxPrizeSchema, BoxSchema } from '#proto/channelbox/channelbox_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import type { Router, Service } from '#server/base/service';
import { addToBackpack } from '#server/gifts/backpack';
import { type GiftData, giftOf } from '#server/gifts/giftList';
import type { RoomGift } from '#server/gifts/giving';
import { hourOf } from '#server/gifts/totals';
import { pictureUrl } from '#server/pictures/pictures';
import { userInfoOf } from '#server/profile/people';
import { tellRoom } from './news';
import { needPresence } from './rights';
import { type Room, roomOf } from './rooms';
import { tellWorld } from './worldBanners';

/** The treasure boxes of a room: each opens after so many coins of gifts. The first prize is the best. */
const levels: readonly { coins: number; prizes: readonly number[] }[] = [
  { coins: 2_000, prizes: [8, 7, 5, 4] },
  { coins: 10_000, prizes: [10, 9, 8, 7] },
  { coins: 50_000, prizes: [21, 12, 11, 9] },
  { coins: 200_000, prizes: [23, 22, 21, 12] },
  { coins: 1_000_000, prizes: [26, 25, 23, 22] },
];

const HOUR_MS = 3_600_000;
/** They close again at midnight in the zone that the app tells. */
const dayStart = (now: number): number => now - ((now + 3 * HOUR_MS) % DAY_MS);

/** The lid takes its time: the prizes come after it. */
const COUNTDOWN_MS = 3_000;
/**
 * Comes on top of the countdown, so the news of a prize is due 8 seconds after the box was filled.
 */
const OPENING_MS = 5_000;
/**
 * Holds for guests who neither gave most nor filled the box.
 */
const CHANCE = 0.3;
/** Everybody hears of the larger boxes. */
const ANNOUNCED_LEVEL = 3;

/**
 * A row of room_box. Levels count from 1, and at is the end of the countdown, not the moment of
 * filling.
 */
interface Opened {
  level: bigint;
  at: bigint;
  trigger_uid: bigint;
  best_uid: bigint;
}

const BEST = { namespace: 'app', id: 'box_best_prize', defaultValue: 'Top prize' };

const prizeOf = ({ icon, name, price }: GiftData, isBest: boolean): MessageInitShape<typeof BoxPrizeSchema> => ({
  cornerMark: isBest ? BEST : undefined,
  name: { defaultValue: name },
  image: pictureUrl(icon),
  value: price,
  valueIcon: pictureUrl('coin'),
});

/**
 * The coins of the day run through the boxes in order, and each keeps what it can hold. Of 15,000
 * coins the first box takes 2,000 and the second 10,000, which leaves 3,000 of 50,000 in the
 * third.
 */
function boxesOf(service: Service, roomId: bigint): (MessageInitShape<typeof BoxSchema> & { level: number })[] {
  const { database, now } = service;
  const since = dayStart(now());
  const { total } = database.get<{ total: bigint }>(
    'SELECT coalesce(sum(coins), 0) AS total FROM room_hour WHERE room_id = ? AND hour >= ?',
    [roomId, hourOf(since)],
  )!;
  // The bound moves by the same three seconds that at lies behind the filling: a box filled one
  // second before midnight has an at two seconds after it, and stays out.
  const opened = database.all<Opened>('SELECT level, at, trigger_uid, best_uid FROM room_box WHERE room_id = ? AND at >= ?', [
    roomId,
    since + COUNTDOWN_MS, // one that was filled right before midnight is of the day before
  ]);
  let left = Number(total);
  return levels.map(({ coins, prizes }, index) => {
    const value = Math.min(coins, left);
    // Here left is what the earlier boxes have passed on. If that is nothing, a later box counts
    // as filling only once all before it are open: at exactly 2,000 coins the second box starts
    // when the opening of the first is stored.
    const isFilling = value < coins && (index === 0 || left > 0 || opened.length === index);
    left -= value;
    const open = opened.find(({ level }) => Number(level) === index + 1);
    return {
      level: index + 1,
      inProgress: isFilling,
      progressBarVal: BigInt(value),
      progressBarMax: BigInt(coins),
      prizeList: prizes.map((id, place) => prizeOf(giftOf(id)!, !place)),
      ...(open && {
        triggerUid: open.trigger_uid,
        triggerNickname: userInfoOf(service, open.trigger_uid).nickname,
        biggestContribUid: open.best_uid,
        biggestContribNickname: userInfoOf(service, open.best_uid).nickname,
        animationBeginTime: timestampFromMs(Number(open.at)),
      }),
    };
  });
}

/** Draws the prizes: the best for who gave most, wherever they are now, one for who opened the box, and a chance for everybody else there. */
function drawPrizes(service: Service, room: Room, level: number, triggerUid: bigint, bestUid: bigint): void {
  const { prizes } = levels[level - 1]!;
  // Who gave most is asked for by uid and needn't be in the room. Who opened the box gets a prize
  // only if they are present or gave most themselves. People in world_person get nothing.
  const guests = service.database.all<{ uid: bigint }>(
    `SELECT uid FROM account WHERE (uid = ? OR uid IN (SELECT uid FROM presence WHERE room_id = ?))
     AND uid NOT IN (SELECT uid FROM world_person)`,
    [bestUid, room.id],
  );
  for (const { uid } of guests) {
    // Without the first prize, which is kept for who gave most. The three that remain are equally
    // likely.
    const others = prizes.slice(1);
    const id =
      uid === bestUid
        ? prizes[0]
        : uid === triggerUid || Math.random() < CHANCE
          ? others[Math.floor(Math.random() * others.length)]
          : undefined;
    // The gift is in the backpack before the lid opens; only the news waits.
    if (id) addToBackpack(service, uid, id, 1);
    // Who won nothing gets a row as well, so that they too hear how it ended.
    service.database.run('INSERT INTO box_prize VALUES (?, ?, ?, ?)', [room.id, uid, id, service.now() + COUNTDOWN_MS + OPENING_MS]);
  }
}

/** Tells everybody what they have won once the lid is open. */
export function tellPrizes(service: Service): void {
  const { database, now } = service;
  // Deleting and reading in one statement takes the rows out before anybody is told, so the next
  // call doesn't find them again.
  const due = database.all<{ room_id: bigint; uid: bigint; gift_id: bigint | null }>(
    'DELETE FROM box_prize WHERE opens_at <= ? RETURNING room_id, uid, gift_id',
    [now()],
  );
  each(service, due, ({ room_id, uid, gift_id }) => {
    const box = database.get<{ level: bigint }>('SELECT level FROM room_box WHERE room_id = ? ORDER BY at DESC LIMIT 1', [room_id]);
    const isBest = levels[Number(box?.level ?? 1) - 1]!.prizes[0] === Number(gift_id);
    const prize = gift_id ? prizeOf(giftOf(gift_id)!, isBest) : undefined;
    const value = { channelId: room_id, tabId: Number(roomOf(service, room_id).tab_id), isWin: Boolean(prize), prize };
    service.pushToUser(uid, ChannelNotifyMessageSchema, { event: { case: 'channelBoxResult', value } });
  });
}

/** Fills the boxes with what was given, and opens those that are full. */
export function fillBoxes(service: Service, { roomId, sender }: RoomGift): void {
  const { database, now } = service;
  const room = roomOf(service, roomId);
  const boxes = boxesOf(service, roomId);
  const value = { channelId: roomId, tabId: Number(room.tab_id), updateAt: timestampFromMs(now()) };
  for (const { level, progressBarVal, progressBarMax, triggerUid } of boxes) {
    // Only an opened box has a triggerUid, so a box opens once a day. One large gift can fill
    // several: the loop goes on and opens each.
    if (triggerUid || progressBarVal !== progressBarMax) continue;
    // Counts the whole day so far, not just the gifts that went into this box.
    const best = database.get<{ sender: bigint }>(
      'SELECT sender FROM gift_record WHERE room_id = ? AND at >= ? GROUP BY sender ORDER BY sum(price) DESC LIMIT 1',
      [roomId, dayStart(now())],
    );
    const at = now() + COUNTDOWN_MS;
    database.run('INSERT INTO room_box VALUES (?, ?, ?, ?, ?)', [roomId, at, level, sender, best?.sender ?? sender]);
    tellRoom(service, roomId, {
      case: 'channelBoxReady',
      value: {
        ...value,
        animationBeginTime: timestampFromMs(at),
        boxLevel: level,
        triggerUid: sender,
        triggerNickname: userInfoOf(service, sender).nickname,
      },
    });
    drawPrizes(service, room, level, sender, best?.sender ?? sender);
    if (level >= ANNOUNCED_LEVEL) tellWorld(service, 'world_banner_box', { roomId, uid: sender });
  }
  // Worked out again, because the list from above doesn't know yet who opened the boxes or which
  // one fills next.
  tellRoom(service, roomId, { case: 'channelBoxProgress', value: { ...value, boxList: boxesOf(service, roomId) } });
}

export function routes(router: Router, service: Service) {
  router.rpc(TopicChannel.method.getChannelBoxInfo, ({ channelId }, context) => {
    needPresence(service, channelId, callerOf(context));
    return { enableBox: true, boxList: boxesOf(service, channelId), updateAt: timestampFromMs(service.now()) };
  });
}
