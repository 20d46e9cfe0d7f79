import { type ChildProcess, fork } from 'node:child_process';
import { join } from 'node:path';
import type { Recording, Wish } from './recorder';

const recordings = new Map<string, Promise<Recording>>();

/** What is still to be recorded, the latest wish last. */
const waiting: { readonly name: string; make(): Promise<void> }[] = [];
let isRecording = false;

let recorder: ChildProcess | undefined;

/** In a process of its own, so that nobody waits for it. It ends when there is nothing to record for a while. */
function openRecorder(): ChildProcess {
  const opened = fork(join(import.meta.dirname, 'recorder.ts'), { execArgv: ['--import', 'tsx'], serialization: 'advanced' });
  opened.once('disconnect', () => {
    if (recorder === opened) recorder = undefined;
  });
  // The service may end in the middle of a song.
  opened.unref();
  opened.channel?.unref();
  return opened;
}

function record(wish: Wish): Promise<Recording> {
  recorder ??= openRecorder();
  const at = recorder;
  return new Promise((resolve, reject) => {
    const fail = () => reject(new Error('nothing was recorded'));
    at.once('disconnect', fail);
    at.once('message', (recording: Recording) => {
      at.off('disconnect', fail);
      resolve(recording);
    });
    at.send(wish);
  });
}

/**
 * One at a time: each takes a core for a second or two. The latest wish comes first, for somebody waits for it now, while
 * lists of films have theirs made in case one is wanted.
 */
async function recordAll(): Promise<void> {
  if (isRecording) return;
  isRecording = true;
  for (let next = waiting.pop(); next; next = waiting.pop()) await next.make();
  isRecording = false;
}

/** The recording of this name. It is made when somebody wants it first. */
export function recordingOf(name: string, wish: Wish): Promise<Recording> {
  const place = waiting.findIndex((one) => one.name === name);
  if (place >= 0) waiting.push(...waiting.splice(place, 1));
  const known = recordings.get(name);
  if (known) return known;
  const made = new Promise<Recording>((resolve, reject) => {
    waiting.push({ name, make: () => record(wish).then(resolve, reject) });
  });
  made.catch(() => recordings.delete(name)); // to be tried again
  recordings.set(name, made);
  void recordAll();
  return made;
}
