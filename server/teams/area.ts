import type { Area } from '#server/service';
import * as answers from './answers';
import * as players from './players';
import { teamTables } from './tables';
import * as wall from './wall';

export const teams: Area = { tables: teamTables, files: [wall, answers, players], forgetPerson: wall.forgetPerson };
