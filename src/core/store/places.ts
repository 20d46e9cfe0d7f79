import { openBox } from './box';

/** Forgets in these boxes how far this device has followed the service's lists for a person: what was here of them is gone, and comes anew. */
export async function forgetPlaces(uid: bigint, ...names: readonly string[]): Promise<void> {
  const isTheirs = new RegExp(`(?<!\\d)${uid}$`);
  for (const name of names) {
    const places = await openBox<object | bigint>(name);
    await places.setAll([...places.entries.keys()].filter((key) => isTheirs.test(key)).map((key) => [key, undefined]));
  }
}
