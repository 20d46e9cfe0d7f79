import { readFileSync } from 'node:fs';
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type CheckForUpdatesRespSchema, UpdateMode } from '#proto/app/app_pb';
import { named } from './names';

const { version } = JSON.parse(readFileSync(new URL('../../package.json', import.meta.url), 'utf8')) as { version: string };

/** What this version brings, as people read it whose app is older. */
const news = 'Rooms are livelier, and everything starts sooner.';
/** Apps from before this version can't go on with this service. */
const oldest = '0.1.0';

const isBefore = (one: string, other: string) => one.localeCompare(other, 'en', { numeric: true }) < 0;

/** How the app of somebody stands to this service. Old ones go on in browsers that nobody has closed since. */
export function updateFor(installed: string, language: string): MessageInitShape<typeof CheckForUpdatesRespSchema> {
  const isOld = isBefore(installed, version);
  return {
    versionName: version,
    redPoint: isOld,
    popUpWindow: { content: named(news, language) },
    mode: isBefore(installed, oldest) ? UpdateMode.MODE_ENFORCE : isOld ? UpdateMode.MODE_NORMAL : UpdateMode.MODE_UNDEFINED,
  };
}
