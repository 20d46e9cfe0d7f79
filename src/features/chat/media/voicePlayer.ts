import { type ReadonlySignal, signal, untracked } from '@preact/signals';
import { topPage } from '#core/pages';
import { type Scope, watch } from '#core/scope';
import { playSound } from '#platform/soundPlayer';
import type { ChatMessage } from '../store/message';
import { addressOf } from './files';
import { refreshAddresses } from './freshAddresses';

const playing = signal<string | undefined>(undefined);
let current: Scope | undefined;

/** The key of the voice message that one hears: never more than one at a time. */
export const playingVoice: ReadonlySignal<string | undefined> = playing;

export const stopVoice = (): void => current?.end();

/** Lets one sound be heard at a time: `play` runs until its end, the end of the scope, the next sound, or until another page lies on top. */
export async function playAlone(key: string, scope: Scope, play: (run: Scope) => Promise<void>): Promise<void> {
  stopVoice();
  const run = scope.child('voice message');
  current = run;
  playing.value = key;
  run.own(() => {
    if (current === run) playing.value = current = undefined;
  });
  const page = topPage.peek();
  watch(run, () => {
    if (topPage.value !== page) untracked(run.end);
  });
  try {
    await play(run);
  } finally {
    run.end();
  }
}

const ATTEMPTS = 5;

/** Plays a voice message until its end, or until the scope ends. Fails when it can't be had, also with new addresses. */
export const playVoice = (message: ChatMessage, scope: Scope): Promise<void> =>
  playAlone(message.key, scope, async (run) => {
    let latest = message;
    for (let attempt = 1; !run.ended; attempt++) {
      try {
        return await play(latest, run);
      } catch (error) {
        const refreshed = attempt < ATTEMPTS && (await refreshAddresses(latest));
        if (!refreshed) throw error;
        latest = refreshed;
        // The first new address is most often all it takes; then the service gets ever more time.
        await new Promise((resolve) => setTimeout(resolve, (attempt - 1) * 1000));
      }
    }
  });

async function play({ payload: { content } }: ChatMessage, run: Scope): Promise<void> {
  const address = await addressOf(content.case === 'audioMessage' ? content.value.url : '', run);
  if (!run.ended) await playSound(address, run.signal);
}
