import { readFile, removeFiles, writeFiles } from '#core/files/files';
import { logError } from '#core/log';
import { whenHeard } from '#core/push';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';

const folder = 'new_face';
const fileOf = (uid: bigint) => `${folder}/${uid}`;
let isSending = false;

/** Makes the picture a new person's avatar. Until it has arrived it is kept: they may close the app before. */
export async function sendNewFace(picture: File): Promise<boolean> {
  isSending = true;
  try {
    await writeFiles([[fileOf(currentUserId.value), picture]]).catch((error) => logError('avatar', 'not kept', error));
    return await send(picture);
  } finally {
    isSending = false;
  }
}

async function send(picture: File): Promise<boolean> {
  const { uploadAvatar } = await import('./avatar');
  const hasArrived = await uploadAvatar(picture);
  if (hasArrived) await forgetNewFace();
  return hasArrived;
}

/** They have another face now, or have signed out. */
export const forgetNewFace = (): Promise<void> => removeFiles(folder).catch((error) => logError('avatar', 'not removed', error));

/** Sends what was still on its way when the app was closed, or the network gone. */
export function keepNewFace(session: Scope): void {
  session.own(() => void forgetNewFace());
  whenHeard(async () => {
    const kept = await readFile(fileOf(currentUserId.value));
    if (kept && !isSending && !session.ended) await send(new File([kept], 'avatar.jpg', { type: kept.type }));
  }, session);
}
