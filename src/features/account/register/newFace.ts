import { signal } from '@preact/signals';
import { readFile, removeFiles, writeFiles } from '#core/files/files';
import { logError } from '#core/log';
import { whenHeard } from '#core/push';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';

const folder = 'new_face';
const chosenFile = `${folder}/chosen`;
const fileOf = (uid: bigint) => `${folder}/${uid}`;

/** The picture that a new person has chosen. Like the rest of what they entered, it outlives a closed app. */
export const chosenFace = signal<File | undefined>(undefined);

const keep = (path: string, picture: File) =>
  writeFiles([[path, picture]]).catch((error) => logError('register', 'the picture could not be kept', error));

async function read(path: string): Promise<File | undefined> {
  const kept = await readFile(path);
  return kept && new File([kept], 'avatar.jpg', { type: kept.type });
}

export async function restoreFace(): Promise<void> {
  const kept = await read(chosenFile);
  chosenFace.value ??= kept;
}

export function chooseFace(picture: File): void {
  chosenFace.value = picture;
  void keep(chosenFile, picture);
}

/** What was chosen or on its way has arrived, or another one has; or the person is gone. */
export const forgetNewFace = (): Promise<void> =>
  removeFiles(folder).catch((error) => logError('register', 'the picture could not be removed', error));

let isSending = false;

/** Makes the picture a new person's avatar. Until it has arrived it is kept: they may close the app before. */
export async function sendNewFace(picture: File): Promise<boolean> {
  isSending = true;
  try {
    await keep(fileOf(currentUserId.value), picture);
    void removeFiles(chosenFile);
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

/** Somebody has signed in where a new person had chosen a face, perhaps somebody else. */
export async function settleFace(isTheirs: boolean): Promise<void> {
  await restoreFace();
  const picture = chosenFace.value;
  chosenFace.value = undefined;
  if (isTheirs && picture) await sendNewFace(picture);
  else await forgetNewFace();
}

/** Sends what was still on its way when the app was closed, or the network gone. */
export function keepNewFace(session: Scope): void {
  session.own(() => void forgetNewFace());
  whenHeard(async () => {
    const kept = await read(fileOf(currentUserId.value));
    if (kept && !isSending && !session.ended) await send(kept);
  }, session);
}
