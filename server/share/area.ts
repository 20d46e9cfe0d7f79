import type { Area } from '#server/areas';
import * as links from './links';

export const share: Area = { files: [links] };
