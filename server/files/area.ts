/*
 * Gathers what uploads need from the service: tables, an address, clearing up and forgetting.
 */
import type { Area } from '#server/base/service';
import { fileTables } from './tables';
import { forgetPerson, removeUnused, serveFiles } from './uploads';

export const files: Area = { tables: fileTables, addresses: { '/files/': serveFiles }, everySecond: [removeUnused], forgetPerson };
