/*
 * Joins shared links and search into one area, with their tables, routes and the "/s/" pages.
 */
import type { Area } from '#server/base/service';
import * as links from './links';
import { serveSharedLinks } from './previews';
import * as search from './search';
import { searchTables } from './tables';

export const share: Area = { tables: searchTables, files: [links, search], addresses: { '/s/': serveSharedLinks } };
