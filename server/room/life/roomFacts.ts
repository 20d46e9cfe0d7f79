/*
 * Turns a room's stored state into its topic, its language and a set of facts that answers can
 * draw on. The topic steers which exchanges are picked and how requests are treated, while the
 * facts are handed on as functions, so most are looked up only when an answer asks for them. A
 * fact that doesn't apply gives undefined.
 */
import { MicMode } from '#proto/core/enums_pb';
import { KtvCurrentInfoRespStatus as SongStatus } from '#proto/topic_channel/ktv_pb';
import type { Service } from '#server/base/service';
import { roomTabOf } from '#server/configuration/tabs';
import { userInfoOf } from '#server/profile/people';
import type { Facts } from '#server/world/facts';
import type { Speech } from '#server/world/lines';
import { type Topic, talkIn } from '#server/world/talk';
import { songOf } from '../media/library';
import { isFilmOn } from '../media/onScreen';
import { turnIn } from '../media/stage';
import type { Room } from '../rooms';
import { winnerIn } from './winners';

/**
 * The mode goes before the tab: a singing room under a party tab is still about singing. Modes not
 * listed here leave the choice to the tab's name, and after that to 'evening'.
 */
const topics: Readonly<Partial<Record<MicMode, Topic>>> = {
  [MicMode.KTV_MODE]: 'singing',
  [MicMode.YOUTUBE_MODE]: 'watching',
  [MicMode.MINI_GAME_MODE]: 'table',
  [MicMode.HIGH_AUDIO_QUALITY_MODE]: 'playing',
};
const topicsOfTabs: Readonly<Record<string, Topic>> = { 'Make friends': 'meeting', 'Birthday party': 'party' };

/** What people talk about in a room */
export const topicOf = ({ mic_mode, tab_id }: Room): Topic =>
  topics[Number(mic_mode) as MicMode] ?? topicsOfTabs[roomTabOf(tab_id)?.name ?? ''] ?? 'evening';

/** The language that is spoken in a room is its owner's. */
export const languageIn = (service: Service, { owner_uid }: Room): string => userInfoOf(service, owner_uid).language || 'en';

/** Who has been heard so lately is heard. */
const HEARD_MS = 15_000;

function filmIn({ database }: Service, roomId: bigint): string | undefined {
  const film = database.get<{ video: string }>('SELECT video FROM room_film WHERE room_id = ?', [roomId]);
  return film && JSON.parse(film.video).title;
}

/** What somebody in a room can tell about it to whom they speak to. */
export function roomFactsOf(service: Service, room: Room, { to, language }: Speech): Facts {
  const { id, name, owner_uid } = room;
  const nameOf = (uid?: bigint) => (uid ? userInfoOf(service, uid).nickname : undefined);
  // Read once, so that the song and the singer always belong to the same turn.
  const turn = turnIn(service, id);
  // Relies on the order of the status values: PLAYING and those above it count as sung.
  const isSung = turn && Number(turn.status) >= SongStatus.PLAYING;
  const seated = () =>
    service.database
      .all<{ number: bigint; uid: bigint }>('SELECT number, uid FROM seat WHERE room_id = ? AND uid IS NOT NULL ORDER BY number', [id])
      .map((seat) => `${seat.number} ${nameOf(seat.uid)}`);
  // Without a known silence the limit itself is used, and as 15000 isn't below 15000, that person
  // counts as not heard.
  const silence = () => service.sound.silenceOf(to, id) ?? HEARD_MS;
  return {
    room: () => name,
    about: () => talkIn(language).about[topicOf(room)],
    owner: () => nameOf(owner_uid),
    ownerUid: () => `${owner_uid}`,
    // Reads like "1 Ana, 3 Mia", and is an empty text when nobody sits.
    seated: () => seated().join(', '),
    isHeard: () => (silence() < HEARD_MS ? 'yes' : undefined),
    hasStage: () => (topicOf(room) === 'singing' ? 'yes' : undefined),
    nowSong: () => (isSung ? songOf(turn.song_id)?.title : undefined),
    singer: () => (isSung ? nameOf(turn.uid) : undefined),
    // A stored film is told only while one is on.
    film: () => (isFilmOn(service, id) ? filmIn(service, id) : undefined),
    winner: () => nameOf(winnerIn(service, id)),
  };
}
