/*
 * Makes one entry for each room asked for, then fills the entries from three queries over the same
 * list of ids. Songs from the room's player come first, songs on the stage second, so that a
 * singer replaces the player's music, and films go into a field of their own. A room where nothing
 * runs keeps its empty object.
 */
import { fromJsonString, type MessageInitShape } from '@bufbuild/protobuf';
import type { ChannelMusicSchema, ChannelVideoSchema } from '#proto/core/channel_media_pb';
import { PlayStatus } from '#proto/core/enums_pb';
import { VideoSchema } from '#proto/media/media_pb';
import { KtvCurrentInfoRespStatus } from '#proto/topic_channel/ktv_pb';
import type { Service } from '#server/base/service';
import { songInfoOf, songOf } from './library';

interface Programme {
  music?: MessageInitShape<typeof ChannelMusicSchema>;
  video?: MessageInitShape<typeof ChannelVideoSchema>;
}

/** What is played, sung and shown in rooms right now, for those who look for one. */
export function programmesOf({ database }: Service, rooms: readonly bigint[]): Map<bigint, Programme> {
  const programmes = new Map(rooms.map((id): [bigint, Programme] => [id, {}]));
  // All ids travel as one JSON text, such as `[5,9]`, which json_each unfolds into rows; no rooms
  // give `[]`, which matches nothing.
  const wanted = [`[${rooms.join()}]`];
  const among = 'room_id IN (SELECT value FROM json_each(?))';

  const played = database.all<{ room_id: bigint; song_id: string; name: string; singer: string }>(
    `SELECT room_id, song_id, name, singer FROM room_music JOIN room_song USING (room_id, song_id) WHERE ${among}`,
    wanted,
  );
  // `among` lets through only ids that the map was made from, so the entry is there.
  for (const { room_id, song_id, name, singer } of played) programmes.get(room_id)!.music = { musicId: song_id, name, author: singer };

  const sung = database.all<{ room_id: bigint; song_id: bigint }>(
    `SELECT room_id, song_id FROM stage WHERE status >= ${KtvCurrentInfoRespStatus.PLAYING} AND ${among}`,
    wanted,
  );
  for (const { room_id, song_id } of sung) {
    const song = songOf(song_id);
    // A stage song that the library doesn't know leaves the player's music in place.
    if (song) programmes.get(room_id)!.music = { musicId: String(song.id), name: song.title, author: songInfoOf(song).artist };
  }

  const shown = database.all<{ room_id: bigint; video: string }>(
    `SELECT room_id, video FROM room_film WHERE video != '' AND status != ${PlayStatus.PLAY_STATUS_FINISHED} AND ${among}`,
    wanted,
  );
  for (const { room_id, video } of shown) {
    const { title, channelTitle, cover } = fromJsonString(VideoSchema, video);
    programmes.get(room_id)!.video = { name: title, author: channelTitle, cover };
  }
  return programmes;
}
