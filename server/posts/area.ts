import type { Area } from '#server/service';
import * as attachments from './attachments';
import * as comments from './comments';
import * as feeds from './posts';
import { postTables } from './tables';

export const posts: Area = { tables: postTables, files: [feeds, comments, attachments], forgetPerson: feeds.forgetPerson };
