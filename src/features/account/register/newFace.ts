import { readFile, removeFiles, writeFiles } from '#core/files/files';
import { logError } from '#core/log';
import { whenHeard } from '#core/push';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { chosenFace } from '../signIn/loginSession';

const file = 'new_face';
/** Whose face the picture is, once their account is made */
const ownerKey = 'new_face_of';

async function readFace(): Promise<File | undefined> {
  const kept = await readFile(file);
  return kept && new File([kept], 'avatar.jpg', { type: kept.type });
}

export async function restoreFace(): Promise<void> {
  const kept = await readFace();
  chosenFace.value ??= kept;
}

export function chooseFace(picture: File): void {
  chosenFace.value = picture;
  writeFiles([[file, picture]]).catch((error) => logError('register', 'the picture could not be kept', error));
}

/** It has arrived, or another one has; or the person is gone. */
export function forgetNewFace(): void {
  preferenceStore.remove(ownerKey);
  removeFiles(file).catch((error) => logError('register', 'the picture could not be removed', error));
}

let isSending = false;

/** Makes the picture a new person's avatar. Until it has arrived it is kept: they may close the app before. */
export async function sendNewFace(picture: File): Promise<boolean> {
  preferenceStore.set(ownerKey, `${currentUserId.value}`);
  isSending = true;
  try {
    const { uploadAvatar } = await import('./avatar');
    const hasArrived = await uploadAvatar(picture);
    if (hasArrived) forgetNewFace();
    return hasArrived;
  } finally {
    isSending = false;
  }
}

/** Somebody has signed in where a new person had chosen a face, perhaps somebody else. */
export async function settleFace(isTheirs: boolean): Promise<void> {
  await restoreFace();
  const picture = chosenFace.value;
  chosenFace.value = undefined;
  if (isTheirs && picture) await sendNewFace(picture);
  else forgetNewFace();
}

/** Sends what was still on its way when the app was closed, or the network gone. */
export function keepNewFace(session: Scope): void {
  session.own(forgetNewFace);
  whenHeard(async () => {
    if (isSending || preferenceStore.get(ownerKey, '') !== `${currentUserId.value}`) return;
    const kept = await readFace();
    if (kept && !session.ended) await sendNewFace(kept);
  }, session);
}
