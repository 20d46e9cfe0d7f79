/** For who steers a sound themselves */
export const createPlayer = (address?: string): HTMLAudioElement => new Audio(address);

/** Plays a sound once, until its end or until the signal ends it. Fails when the device can't play it. */
export async function playSound(address: string, signal: AbortSignal): Promise<void> {
  const player = createPlayer(address);
  const ended = new Promise<void>((resolve, reject) => {
    player.onended = () => resolve();
    player.onerror = () => reject(new Error(player.error?.message || 'this sound can not be played'));
    signal.addEventListener('abort', () => resolve(), { once: true });
  });
  try {
    await Promise.all([player.play(), ended]);
  } catch (error) {
    if (!signal.aborted) throw error;
  } finally {
    player.pause();
    player.removeAttribute('src');
  }
}
