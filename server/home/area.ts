import type { Area } from '#server/areas';
import * as roomLists from './roomLists';

export const home: Area = { files: [roomLists] };
