import type { Area } from '#server/areas';
import * as sections from './configuration';
import * as texts from './texts';

export const configuration: Area = { files: [sections, texts] };
