import { ConnectError } from '@connectrpc/connect';
import { HugUpType } from '#proto/channel/enums_pb';
import type { Random } from '#server/base/random';
import type { Service, Visited } from '#server/base/service';
import { lineFor } from '#server/world/lines';
import { sayInRoom } from '../chat';
import { roomOf } from '../rooms';
import { leaveSeat, takeSeat } from '../seats';
import { waitingIn } from '../waitList';
import { languageIn } from './roomFacts';

/** Nobody answers at once, and nobody is kept waiting: ten seconds after they have asked they sit. */
const THINK_MS = 2500;

/** Hosts of the world bring up whoever asks for a seat. Where all are taken, one of the world's people gives theirs. */
export function giveSeats(service: Service, random: Random, { roomId, guests, company }: Visited): void {
  const asks = waitingIn(service, roomId).find(
    ({ uid, joined_at }) => guests.includes(uid) && service.now() - Number(joined_at) > THINK_MS,
  );
  const room = asks && roomOf(service, roomId);
  if (!room || !service.database.get('SELECT 1 FROM world_person WHERE uid = ?', [room.owner_uid])) return;
  const bringUp = () => takeSeat(service, roomId, asks.uid, { byUid: room.owner_uid, hugUpType: HugUpType.RANK });
  try {
    bringUp();
  } catch (error) {
    if (!(error instanceof ConnectError)) throw error;
    const seated = service.database.all<{ uid: bigint }>('SELECT uid FROM seat WHERE room_id = ? AND uid IS NOT NULL', [roomId]);
    const polite = seated.filter(({ uid }) => uid !== room.owner_uid && company.includes(uid));
    if (!polite.length) return;
    leaveSeat(service, random.pick(polite).uid);
    bringUp();
  }
  const by = company.includes(room.owner_uid) ? room.owner_uid : company[0];
  if (!by) return;
  const message = lineFor(service, random, 'seat', { by, to: asks.uid, language: languageIn(service, room) });
  sayInRoom(service, roomId, by, { content: { case: 'text', value: { message } } });
}
