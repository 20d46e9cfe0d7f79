/*
 * Keeps one room under a steady load of chat lines, seat changes and gifts, called directly on the
 * service while a PK runs. Three counters outlive the calls of the returned function, which brings
 * each of them up to what is due by the given second.
 */
import { giftOf } from '#server/gifts/giftList';
import { deliver } from '#server/gifts/giving';
import { sayInRoom } from '#server/room/chat';
import { startPk } from '#server/room/pk';
import { leaveSeat, takeSeat } from '#server/room/seats';
import { watchBusyRoom } from './busyRoom';
import type { Report } from './main.ts';

const LINES_A_SECOND = 100;
const SEAT_CHANGES_A_SECOND = 20;
const texts = [
  'Hi!',
  'Who is singing next?',
  'That was beautiful, once more please, the one from last night with the long ending 🎤',
  'hahaha',
];

const GIFTS_A_SECOND = 3;

/** A room where everybody writes at once and nobody keeps their seat, in the middle of a PK. */
export const run = (report: Report) =>
  watchBusyRoom(report, ({ service, roomId, people }) => {
    let sent = 0;
    let moved = 0;
    let given = 0;
    startPk(service, roomId, people[0]!, 300);
    // The seconds count from the start, not from the last call: at 0.5 the loops stop at 50 lines,
    // 10 moves and 2 gifts, and a late call catches up.
    return (seconds) => {
      for (; sent < seconds * LINES_A_SECOND; sent++) {
        const message = texts[sent % texts.length];
        sayInRoom(service, roomId, people[sent % people.length]!, { content: { case: 'text', value: { message } } });
      }
      for (; moved < seconds * SEAT_CHANGES_A_SECOND; moved++) {
        // Moves 0 to 4 seat people 1 to 5, and moves 5 to 9 make the same five leave.
        const uid = people[1 + (moved % 5)]!;
        if (moved % 10 < 5) takeSeat(service, roomId, uid);
        else leaveSeat(service, uid);
      }
      for (; given < seconds * GIFTS_A_SECOND; given++) {
        const receivers = [{ uid: people[1 + (given % 5)]!, nickname: 'Guest', gender: 0 }];
        deliver(service, { data: giftOf(1n)!, amount: 10, sender: people[given % people.length]!, receivers, roomId, price: 10 });
      }
    };
  });
