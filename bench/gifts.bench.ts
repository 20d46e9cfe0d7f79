import { GiftLevel } from '#proto/gift/gift_pb';
import { giftCategories } from '#server/gifts/giftList';
import { deliver } from '#server/gifts/giving';
import { openPacket, throwPacket } from '#server/room/packets/packets';
import { takeSeat } from '#server/room/seats';
import { watchBusyRoom } from './busyRoom';
import type { Report } from './main.ts';

const GIFTS_A_SECOND = 20;
const BAG_EVERY_SECONDS = 10;

/**
 * Everybody gives to those on the seats, small gifts and, every tenth time, one that fills the screen. Now and then
 * somebody leaves a lucky bag for all of them, which every room hears of.
 */
export const run = (report: Report) =>
  watchBusyRoom(
    report,
    ({ service, roomId, people }) => {
      for (const uid of people.slice(1, 6)) takeSeat(service, roomId, uid);
      const gifts = giftCategories.flatMap((category) => category.gifts);
      const small = gifts.filter(({ level }) => level === GiftLevel.LOW);
      const large = gifts.filter(({ level }) => level !== GiftLevel.LOW);
      let given = 0;
      let bags = 0;
      return (seconds) => {
        if (seconds > bags * BAG_EVERY_SECONDS) {
          bags += 1;
          const { id } = throwPacket(service, { roomId, sender: people[bags]!, amount: 5000, count: people.length });
          for (const uid of people) service.database.transaction(() => openPacket(service, id, roomId, uid));
        }
        for (; given < seconds * GIFTS_A_SECOND; given++) {
          const kind = given % 10 ? small : large;
          const data = kind[given % kind.length]!;
          const receivers = [{ uid: people[1 + (given % 5)]!, nickname: 'Guest', gender: 0 }];
          deliver(service, { data, amount: 1 + (given % 3), sender: people[given % people.length]!, receivers, roomId, price: data.price });
        }
      };
    },
    async ({ page }) => {
      const log = await page.evaluate(readLog);
      for (const [queue, name] of [
        ['flyLowQ', 'small'],
        ['flyHighQ', 'large'],
        ['bannerQ', 'announced'],
      ]) {
        const peaks = [...log.matchAll(new RegExp(`${queue}=(\\d+)`, 'g'))].map((found) => Number(found[1]));
        report(`longest row of ${name} gifts that waited`, Math.max(0, ...peaks), '');
      }
    },
  );

/** What the app has written down about the room in the last minute. Runs in the page. */
async function readLog(): Promise<string> {
  const opening = indexedDB.open('vemo');
  await new Promise((resolve) => opening.addEventListener('success', resolve));
  const reading = opening.result.transaction('values').objectStore('values').getAll();
  await new Promise((resolve) => reading.addEventListener('success', resolve));
  const texts = await Promise.all(reading.result.map((value) => (value instanceof Blob ? value.text() : '')));
  return texts.filter((text) => text.includes('[RoomPerf]')).join('');
}
