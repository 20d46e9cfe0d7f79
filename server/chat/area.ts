import type { Area } from '#server/areas';
import * as messages from './messages';
import { chatTables } from './tables';

export const chat: Area = { tables: chatTables, files: [messages] };
