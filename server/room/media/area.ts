/*
 * Gathers what the media parts offer into one description: their tables, routes, web addresses,
 * work for every second and what the world's people do by themselves.
 */
import type { Area } from '#server/base/service';
import { serveFilms } from './cinema';
import * as films from './films';
import * as library from './library';
import * as music from './music';
import { singInTurn, voiceSingers } from './singers';
import * as stage from './stage';
import { serveLights } from './studio/lights';
import { mediaTables } from './tables';

export const media: Area = {
  tables: mediaTables,
  files: [films, library, music, stage],
  addresses: { '/songs/': () => library.serveSongs, '/films/': () => serveFilms, '/stage/': () => serveLights },
  everySecond: [stage.leadStages, voiceSingers, music.keepMusic, films.leadFilms],
  given: [stage.countForSinger],
  forgetPerson({ database }, uid) {
    // This table names its person in the column adder, the three below in uid, so one loop can't
    // serve all four.
    database.run('DELETE FROM film_wish WHERE adder = ?', [uid]);
    for (const table of ['film_viewer', 'sung_song', 'stage_notice']) database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
  },
  life: [{ anywhere: singInTurn }, { anywhere: films.showFilms }],
};
