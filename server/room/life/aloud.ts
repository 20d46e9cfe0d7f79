import type { Service } from '#server/base/service';
import { speechOf } from '#server/calls/speech';
import { userInfoOf } from '#server/profile/people';

const PACKET_MS = 20;
/** As loud as somebody who talks into a microphone, in decibels below the loudest. */
const QUIETNESS = 22;

/** Lets somebody of the world be heard in a room. Gives back when they have finished. */
export async function sayAloud(service: Service, roomId: bigint, uid: bigint, text: string): Promise<void> {
  const { packets } = await speechOf(text, Number(userInfoOf(service, uid).gender) === 1 ? 'low' : 'high');
  const voice = service.sound.speakAs(uid, roomId);
  const began = performance.now();
  let next = 0;
  await new Promise<void>((finish) => {
    const timer = setInterval(() => {
      for (const due = Math.min(packets.length, Math.ceil((performance.now() - began) / PACKET_MS)); next < due; next++) {
        const timestamp = (Math.round(began * 48) + next * 48 * PACKET_MS) >>> 0;
        voice.say({ sequence: next & 0xffff, timestamp, quietness: QUIETNESS, sound: packets[next]! });
      }
      if (next < packets.length) return;
      clearInterval(timer);
      finish();
    }, PACKET_MS).unref();
  });
  voice.end();
}
