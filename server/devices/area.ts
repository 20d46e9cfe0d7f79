/*
 * Joins the device tables and the address calls into one area.
 */
import type { Area } from '#server/base/service';
import * as addresses from './addresses';
import { deviceTables } from './tables';

export const devices: Area = { tables: deviceTables, files: [addresses] };
