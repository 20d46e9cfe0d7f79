import type { Area } from '#server/service';
import * as api from './api';
import { followCalls, forgetPerson } from './calls';
import { callTables } from './tables';

export const calls: Area = { tables: callTables, files: [api], everySecond: [followCalls], forgetPerson: forgetPerson };
