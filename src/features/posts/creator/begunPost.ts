/*
 * Brings back the files and the voice stored for the current user, then stores every later change
 * until the scope ends.
 */
import { effect, type Signal } from '@preact/signals';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import type { VoiceClip } from '../attachments';

interface Begun {
  files: readonly File[];
  voice: VoiceClip | undefined;
}

/** Keeps the pictures and the voice of a post that is being written, as `begunText` keeps its words. */
export async function keepFiles(files: Signal<readonly File[]>, voice: Signal<VoiceClip | undefined>, scope: Scope): Promise<void> {
  const box = await openBox<Begun>('begun_post');
  const key = `${currentUserId.peek()}`;
  // The page may have closed while the box was opening; the effect must not start after that.
  if (scope.ended) return;
  const kept = box.get(key);
  // What was added during the wait wins over what was kept.
  if (kept && !files.peek().length && !voice.peek()) [files.value, voice.value] = [kept.files, kept.voice];
  const stop = effect(() => {
    const begun = { files: files.value, voice: voice.value };
    const isEmpty = !begun.files.length && !begun.voice;
    // An empty post removes its entry, but only if there is one, so merely opening the page writes
    // nothing.
    if (!isEmpty || box.get(key)) void box.set(key, isEmpty ? undefined : begun);
  });
  scope.own(stop);
}
