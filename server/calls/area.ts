import type { Area } from '#server/service';
import * as api from './api';
import { followCalls } from './calls';
import { callTables } from './tables';

export const calls: Area = { tables: callTables, files: [api], everySecond: [followCalls] };
