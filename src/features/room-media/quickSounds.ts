import { signal } from '@preact/signals';
import { runDownload } from '#core/files/download';
import { fileAddress, removeFiles } from '#core/files/files';
import { logError } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { openBox } from '#core/store/box';
import { preferenceStore } from '#core/store/settings';
import { ChannelMusic } from '#proto/channelmusic/channel_music_pb';
import { type GetVoiceBallRespV2, GetVoiceBallRespV2Schema, type Message, type Voice } from '#proto/channelmusic/voice_ball_pb';
import type { RoomSound } from './sound';

const FRESH_MS = 600_000;
const KEPT = 'quick_sound_categories_v1';
const openCatalogues = () => openBox('quick_sounds', GetVoiceBallRespV2Schema);

export const soundsIn = (items: readonly Message[]): Voice[] =>
  items.flatMap(({ content }) => (content.case === 'soundEffect' ? content.value : []));

const NEW = 'quick_chat_un_read';
const newIds = signal<ReadonlySet<string>>(new Set(preferenceStore.get(NEW, [])));

function setNew(ids: ReadonlySet<string>) {
  newIds.value = ids;
  preferenceStore.set(NEW, [...ids]);
}

/** Whether one of these sounds came lately and wasn't seen yet. */
export const hasNewSounds = (sounds: readonly Voice[]): boolean => sounds.some(({ voiceId }) => newIds.value.has(`${voiceId}`));
export const hasAnyNewSound = (): boolean => newIds.value.size > 0;

export function markSoundsSeen(sounds: readonly Voice[]): void {
  if (!hasNewSounds(sounds)) return;
  const seen = new Set(sounds.map(({ voiceId }) => `${voiceId}`));
  setNew(new Set([...newIds.peek()].filter((id) => !seen.has(id))));
}

const allSounds = ({ categoryList }: GetVoiceBallRespV2) => categoryList.flatMap(({ messageList }) => soundsIn(messageList));

/** The usual sounds are at hand anyway; of all others those are new that weren't there before. */
function findNew(before: GetVoiceBallRespV2, now: GetVoiceBallRespV2) {
  const known = new Set([...allSounds(before), ...soundsIn(now.default)].map(({ voiceId }) => voiceId));
  const found = allSounds(now).filter(({ voiceId }) => !known.has(voiceId));
  if (found.length) setNew(new Set([...newIds.peek(), ...found.map(({ voiceId }) => `${voiceId}`)]));
}

let askedAt = Number.NEGATIVE_INFINITY;

async function fetchCatalogue(kept: GetVoiceBallRespV2 | undefined): Promise<GetVoiceBallRespV2 | undefined> {
  try {
    const catalogue = await unaryCall(ChannelMusic.method.getVoiceBallListV2, {}, { silent: true });
    if (kept) findNew(kept, catalogue);
    void (await openCatalogues()).set(KEPT, catalogue);
    // So that each is there when it is wanted.
    for (const { voiceUrl } of allSounds(catalogue)) void runDownload(voiceUrl);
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
  const fetched = fetchCatalogue(kept);
  return kept ?? fetched;
}

/** Looks for new sounds, for those who have used them before. */
export async function checkQuickSounds(): Promise<void> {
  if ((await openCatalogues()).get(KEPT)) await loadQuickSounds();
}

/** Plays short sounds into a room, one at a time. */
export function createQuickSounds({ player }: Pick<RoomSound, 'player'>, scope: Scope) {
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
      // A file that can't be played is fetched anew, once.
      for (let tries = 0; tries < 2; tries++) {
        const path = await runDownload(voiceUrl);
        const address = path && (await fileAddress(path, turn));
        if (turn.ended) return true;
        if (!address) break;
        player.src = address;
        try {
          await player.play();
          return true;
        } catch (error) {
          if (turn.ended) return true;
          logError('sound_effect', `play sound effect error, id: ${voiceId}`, error);
          await removeFiles(path);
        }
      }
      stop();
      return false;
    },
  };
}

export type QuickSounds = ReturnType<typeof createQuickSounds>;
