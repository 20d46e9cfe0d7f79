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
  life: [{ anywhere: singInTurn }, { anywhere: films.showFilms }],
};
