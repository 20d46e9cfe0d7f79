import { downloadInto, dropDownload, existingDownloadPath } from '#core/files/download';
import { fileAddress, listFolder } from '#core/files/files';
import { logWarn } from '#core/log';
import type { Scope } from '#core/scope';
import type { Gift } from '#proto/gift/gift_pb';

// Each version of an effect has a folder of its own, so that a changed one is never mixed with the old.
const folderOf = (giftId: bigint) => `lottie/present/${giftId}`;

/** The versions on this device, the newest first. */
async function versionsOf(giftId: bigint): Promise<number[]> {
  const folder = await existingDownloadPath(folderOf(giftId));
  const paths = folder ? await listFolder(folder) : [];
  const versions = paths.map((path) => Number(path.slice(folder!.length + 1).split('/', 1)[0])).filter(Number.isInteger);
  return [...new Set(versions)].sort((one, other) => other - one);
}

type Wanted = Pick<Gift, 'giftId' | 'version' | 'resourceUri'>;
/** Each with the room that wants it: once the person has left, it can wait for the next one. */
const waiting = new Map<bigint, Wanted & { scope: Scope }>();
let isFetching = false;

async function fetchWaiting(): Promise<void> {
  if (isFetching) return;
  isFetching = true;
  try {
    for (const [giftId, { version, resourceUri, scope }] of waiting) {
      waiting.delete(giftId);
      if (scope.ended) continue;
      const known = await versionsOf(giftId);
      if (known.includes(version) || !(await downloadInto(resourceUri, `${folderOf(giftId)}/${version}`))) continue;
      for (const old of known) await dropDownload(`${folderOf(giftId)}/${old}`);
    }
  } finally {
    isFetching = false;
  }
}

/** Brings the animations of gifts to this device, one after the other, so that they play at once. */
export function keepEffects(gifts: readonly Wanted[], scope: Scope): void {
  for (const { giftId, version, resourceUri } of gifts) if (resourceUri) waiting.set(giftId, { giftId, version, resourceUri, scope });
  fetchWaiting().catch((error) => logWarn('gifts', 'the effects of gifts are not kept', error));
}

/** The animation on this device, or where it comes from. Its ending stays readable: it tells the player. */
export async function findEffect({ giftId, resourceUri }: Wanted, scope: Scope): Promise<string> {
  const [newest] = await versionsOf(giftId);
  const [path] = newest === undefined ? [] : await listFolder(`download/${folderOf(giftId)}/${newest}`);
  const address = path && (await fileAddress(path, scope));
  return address ? `${address}#${path.split('/').at(-1)}` : resourceUri;
}
