import type { Area } from '#server/service';
import * as links from './links';
import * as search from './search';

export const share: Area = { files: [links, search] };
