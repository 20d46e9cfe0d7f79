import type { Area } from '#server/service';
import * as library from './library';
import { voiceSingers } from './singers';
import * as stage from './stage';
import { mediaTables } from './tables';

export const media: Area = {
  tables: mediaTables,
  files: [library, stage],
  addresses: { '/songs/': () => library.serveSongs },
  everySecond: [stage.leadStages, voiceSingers],
};
