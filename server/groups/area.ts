import type { Area } from '#server/service';
import * as administration from './administration';
import * as applications from './applications';
import * as joining from './joining';
import * as lists from './lists';
import { groupTables } from './tables';
import * as topics from './topics';

export const groups: Area = {
  tables: groupTables,
  files: [joining, applications, administration, lists, topics],
  forgetPerson: joining.forgetPerson,
};
