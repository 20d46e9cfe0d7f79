import { signal } from '@preact/signals';
import { runDownload } from '#core/files/download';
import { fileAddress, removeFiles } from '#core/files/files';
import { logError } from '#core/log';
import { ServiceError, StatusCode } from '#core/rpc/serviceError';
import type { Scope } from '#core/scope';
import { lookupMessage, type PlainMessageKey } from '#l10n';

/** One sound file of the service */
export interface Clip {
  id: string;
  address: string;
}

const failure = (why: PlainMessageKey) => new ServiceError(StatusCode.refusedByApp, lookupMessage(why));

/** Plays short sounds, one at a time. What `player` plays in a room is heard by the whole room. */
export function createClipPlayer(player: HTMLAudioElement | undefined, scope: Scope) {
  /** The id of the clip that plays; nothing between two */
  const playing = signal<string | undefined>(undefined);
  let stop = () => {};
  const ended = () => stop();
  player?.addEventListener('ended', ended);
  scope.own(() => {
    stop();
    player?.removeEventListener('ended', ended);
  });

  return {
    playing,
    stop: () => stop(),
    /** Plays it in place of the one before. Brings its length in milliseconds, or nothing when it was stopped meanwhile. */
    async play({ id, address }: Clip): Promise<number | undefined> {
      stop();
      if (!player) throw failure('live_sound_missing');
      playing.value = id;
      const turn = scope.child(`clip ${id}`);
      turn.own(() => {
        player.pause();
        playing.value = undefined;
      });
      stop = turn.end;
      // A file that can't be played is fetched anew, once.
      for (let tries = 0; tries < 2; tries++) {
        const path = await runDownload(address);
        const file = path && (await fileAddress(path, turn));
        if (turn.ended) return undefined;
        if (!file) break;
        player.src = file;
        try {
          await player.play();
          return Number.isFinite(player.duration) ? player.duration * 1000 : 0;
        } catch (error) {
          if (turn.ended) return undefined;
          logError('sound_effect', `play sound effect error, id: ${id}`, error);
          await removeFiles(path);
        }
      }
      stop();
      throw failure('control_load_failed');
    },
  };
}

export type ClipPlayer = ReturnType<typeof createClipPlayer>;
