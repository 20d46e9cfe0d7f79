import { signal } from '@preact/signals';
import { runDownload } from '#core/files/download';
import { fileAddress } from '#core/files/files';
import { logError } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { openBox } from '#core/store/box';
import { ChannelMusic } from '#proto/channelmusic/channel_music_pb';
import { type GetVoiceBallRespV2, GetVoiceBallRespV2Schema, type Message, type Voice } from '#proto/channelmusic/voice_ball_pb';

const FRESH_MS = 600_000;
const KEPT = 'quick_sound_categories_v1';
const openCatalogues = () => openBox('quick_sounds', GetVoiceBallRespV2Schema);

export const soundsIn = (items: readonly Message[]): Voice[] =>
  items.flatMap(({ content }) => (content.case === 'soundEffect' ? content.value : []));

let askedAt = Number.NEGATIVE_INFINITY;

async function fetchCatalogue(): Promise<GetVoiceBallRespV2 | undefined> {
  try {
    const catalogue = await unaryCall(ChannelMusic.method.getVoiceBallListV2, {}, { silent: true });
    void (await openCatalogues()).set(KEPT, catalogue);
    // So that each is there when it is wanted.
    for (const { voiceUrl } of catalogue.categoryList.flatMap(({ messageList }) => soundsIn(messageList))) void runDownload(voiceUrl);
    return catalogue;
  } catch (error) {
    logError('sound_effect', 'getNetQuickSoundEffects from net with error', error);
    return undefined;
  }
}

/**
 * All quick sounds, by category, and the usual ones: at once as they were the last time, and asked for anew every ten
 * minutes at most. Nothing when they were never loaded and can't be now.
 */
export async function loadQuickSounds(now = Date.now()): Promise<GetVoiceBallRespV2 | undefined> {
  const kept = (await openCatalogues()).get(KEPT);
  if (kept && now - askedAt < FRESH_MS) return kept;
  askedAt = now;
  const fetched = fetchCatalogue();
  return kept ?? fetched;
}

/** Plays short sounds into a room, one at a time. */
export function createQuickSounds(player: HTMLAudioElement | undefined, scope: Scope) {
  /** The id of the sound that plays; 0n for none. */
  const playing = signal(0n);
  let stop = () => {};
  player?.addEventListener('ended', () => stop());

  return {
    playing,
    /** A second tap on the sound that plays stops it. False when the sound can't be had. */
    async toggle({ voiceId, voiceUrl }: Voice): Promise<boolean> {
      const isPlaying = playing.peek() === voiceId;
      stop();
      if (isPlaying || !player) return true;
      playing.value = voiceId;
      const turn = scope.child(`quick sound ${voiceId}`);
      turn.own(() => {
        player.pause();
        playing.value = 0n;
      });
      stop = turn.end;
      const path = await runDownload(voiceUrl);
      const address = path && (await fileAddress(path, turn));
      if (turn.ended) return true;
      if (!address) {
        stop();
        return false;
      }
      player.src = address;
      await player.play();
      return true;
    },
  };
}

export type QuickSounds = ReturnType<typeof createQuickSounds>;
