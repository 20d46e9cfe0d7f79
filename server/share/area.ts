import type { Area } from '#server/areas';
import * as links from './links';
import * as search from './search';

export const share: Area = { files: [links, search] };
