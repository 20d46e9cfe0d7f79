/*
 * Registers the world's tables and three steps of its life: moments, contests and, at chance
 * 0.002, writing.
 */
import type { Area } from '#server/base/service';
import { playContests } from './contests';
import { liveMoment } from './life';
import { worldTables } from './world';
import { writeNow } from './writing';

export const world: Area = {
  tables: worldTables,
  life: [{ anywhere: liveMoment }, { anywhere: playContests }, { anywhere: writeNow, chance: 0.002 }],
};
