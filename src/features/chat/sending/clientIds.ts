import { openBox } from '#core/store/box';

const KEY = 'msg_client_id_key';

/** Numbers the messages written on this device. */
export async function nextClientId(): Promise<bigint> {
  const box = await openBox<bigint>('user_seq_box');
  const next = BigInt(box.get(KEY) ?? 0n) + 1n;
  void box.set(KEY, next);
  return next;
}
