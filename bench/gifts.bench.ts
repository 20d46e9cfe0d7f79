import { GiftLevel } from '#proto/gift/gift_pb';
import { giftCategories } from '#server/gifts/giftList';
import { deliver } from '#server/gifts/giving';
import { takeSeat } from '#server/room/seats';
import { watchBusyRoom } from './busyRoom';
import type { Report } from './main.ts';

const GIFTS_A_SECOND = 20;

/** Everybody gives to those on the seats, small gifts and, every tenth time, one that fills the screen. */
export const run = (report: Report) =>
  watchBusyRoom(
    report,
    ({ service, roomId, people }) => {
      for (const uid of people.slice(1, 6)) takeSeat(service, roomId, uid);
      const gifts = giftCategories.flatMap((category) => category.gifts);
      const small = gifts.filter(({ level }) => level === GiftLevel.LOW);
      const large = gifts.filter(({ level }) => level !== GiftLevel.LOW);
      let given = 0;
      return (seconds) => {
        for (; given < seconds * GIFTS_A_SECOND; given++) {
          const kind = given % 10 ? small : large;
          const data = kind[given % kind.length]!;
          const receivers = [{ uid: people[1 + (given % 5)]!, nickname: 'Guest', gender: 0 }];
          deliver(service, { data, amount: 1 + (given % 3), sender: people[given % people.length]!, receivers, roomId, price: data.price });
        }
      };
    },
    async ({ page }) => {
      // What the app itself has counted in its last ten seconds.
      const line = await page
        .waitForEvent('console', { predicate: (message) => message.text().includes('flyLowQ='), timeout: 15_000 })
        .catch(() => undefined);
      for (const queue of ['flyLowQ', 'flyHighQ']) {
        report(
          `longest ${queue === 'flyLowQ' ? 'row of small gifts' : 'row of large gifts'} that waits`,
          Number(new RegExp(`${queue}=(\\d+)`).exec(line?.text() ?? '')?.[1] ?? Number.NaN),
          '',
        );
      }
    },
  );
