import type { Area } from '#server/service';
import * as api from './api';
import { followCalls, forgetPerson } from './calls';
import * as recommendations from './recommendations';
import { callTables } from './tables';

export const calls: Area = { tables: callTables, files: [api, recommendations], everySecond: [followCalls], forgetPerson: forgetPerson };
