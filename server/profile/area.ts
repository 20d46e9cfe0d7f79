import type { Area } from '#server/areas';
import * as privacy from './privacy';
import * as profiles from './profiles';
import { profileTables } from './tables';
import * as tags from './tags';

export const profile: Area = { tables: profileTables, files: [profiles, tags, privacy] };
