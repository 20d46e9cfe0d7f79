import { MicMode } from '#proto/core/enums_pb';
import { KtvCurrentInfoRespStatus as Status } from '#proto/topic_channel/ktv_pb';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { HIRED } from '#server/companions/together';
import { tellAboutSound } from '../audio/calls';
import { recordingOfSong, songOf, songsIn } from './library';
import { joinSongQueue, songQueueOf } from './songQueue';
import { startSong, type Turn, turnIn } from './stage';

const PACKET_MS = 20;
/** How often listeners are told where the song is. */
const TOLD_EVERY = 2000 / PACKET_MS;
/** As loud as somebody who sings into a microphone, in decibels below the loudest. */
const QUIETNESS = 16;
const READY_MS = 3000;

/** A song that one of the world's people sings for those who listen. */
interface Singing {
  turn: Turn;
  /** Sends what is due by now. */
  goOn(): void;
  end(): void;
}

const singings = new WeakMap<Service['sound'], Map<bigint, Singing>>();

function sing(service: Service, turn: Turn): Singing {
  const { uid, room_id: roomId } = turn;
  const song = songOf(turn.song_id)!;
  const voice = service.sound.speakAs(uid, roomId);
  let packets: readonly Uint8Array[] = [];
  let next = 0;
  const due = () => Math.floor((service.now() - Number(turn.since)) / PACKET_MS);
  recordingOfSong(song, true).then(
    ({ packets: recorded }) => {
      next = Math.max(0, due()); // whoever comes late hears the song from where it is
      packets = recorded;
    },
    (error) => service.log(`"${song.title}" can’t be sung: ${error}`),
  );
  return {
    turn,
    goOn() {
      for (const end = Math.min(due(), packets.length); next < end; next++) {
        voice.say({ sequence: next & 0xffff, timestamp: next * 48 * PACKET_MS, quietness: QUIETNESS, sound: packets[next]! });
        if (next % TOLD_EVERY === 0 && service.sound.isHeard(roomId))
          tellAboutSound(service, uid, roomId, { timestamp: next * PACKET_MS, totalDuration: song.duration });
      }
    },
    end: voice.end,
  };
}

/** Lets those be heard who sing in rooms where somebody listens. */
export function voiceSingers(service: Service): void {
  const { database, sound } = service;
  const running = singings.get(sound) ?? new Map<bigint, Singing>();
  singings.set(sound, running);
  const turns = database
    .all<Turn>('SELECT stage.* FROM stage JOIN world_person USING (uid) WHERE status >= ?', [Status.PLAYING])
    .filter(({ room_id }) => sound.isHeard(room_id));
  for (const [roomId, singing] of running) {
    if (turns.some((turn) => turn.room_id === roomId && turn.since === singing.turn.since)) continue;
    singing.end();
    running.delete(roomId);
  }
  if (!running.size && turns.length) {
    const timer = setInterval(() => {
      if (!running.size) clearInterval(timer);
      for (const singing of running.values()) singing.goOn();
    }, PACKET_MS).unref();
  }
  for (const turn of turns) if (!running.has(turn.room_id)) running.set(turn.room_id, sing(service, turn));
}

/**
 * Lets the world's people sing in turn in their karaoke rooms, and in that of who has hired them. They begin when they are called, and put themselves down
 * only when nobody else waits.
 */
export function singInTurn(service: Service, random: Random): void {
  const { database, now } = service;
  const hired = `uid IN (${HIRED})`;
  const rooms = database.all<{ id: bigint; is_theirs: bigint }>(
    `SELECT id, owner_uid IN (SELECT uid FROM world_person) AS is_theirs FROM room
     WHERE mic_mode = ? AND (owner_uid IN (SELECT uid FROM world_person) OR id IN (SELECT room_id FROM presence WHERE ${hired}))`,
    [MicMode.KTV_MODE],
  );
  for (const { id: roomId, is_theirs } of rooms) {
    const turn = turnIn(service, roomId);
    const isOfWorld = turn && database.get('SELECT 1 FROM world_person WHERE uid = ?', [turn.uid]);
    if (isOfWorld && Number(turn.status) === Status.UPCOMING && now() - Number(turn.since) > READY_MS) startSong(service, roomId, turn.uid);
    const isOver = !turn || Number(turn.status) === Status.NEAR_THE_END;
    if (!isOver || songQueueOf(service, roomId).length > (turn ? 1 : 0)) continue;
    const people = database.all<{ uid: bigint; language: string }>(
      `SELECT uid, language FROM presence JOIN world_person USING (uid) WHERE room_id = ? AND uid != ? AND (? OR ${hired})`,
      [roomId, turn?.uid ?? 0n, is_theirs],
    );
    if (!people.length) continue;
    const { uid, language } = random.pick(people);
    const songs = songsIn(language);
    const others = songs.filter(({ id }) => id !== turn?.song_id); // nobody sings what was just sung
    joinSongQueue(service, roomId, uid, random.pick(others.length ? others : songs).id);
  }
}
