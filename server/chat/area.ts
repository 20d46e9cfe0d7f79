import type { Area } from '#server/areas';
import * as deleting from './deleting';
import * as files from './files';
import * as sending from './sending';
import * as stickers from './stickers';
import * as strangers from './strangers';
import { chatTables } from './tables';

export const chat: Area = { tables: chatTables, files: [sending, deleting, files, stickers, strangers] };
