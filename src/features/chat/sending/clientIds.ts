import { openBox } from '#core/store/box';

const KEY = 'msg_client_id_key';

/** Somewhere else on each device, so that two devices of one person don't give the same number. */
const first = () => BigInt(Math.floor(Math.random() * 2 ** 40));

/** Numbers the messages written on this device. */
export async function nextClientId(): Promise<bigint> {
  const box = await openBox<bigint>('user_seq_box');
  const next = BigInt(box.get(KEY) ?? first()) + 1n;
  void box.set(KEY, next);
  return next;
}
