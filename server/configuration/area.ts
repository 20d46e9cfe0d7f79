import type { Area } from '#server/areas';
import * as sections from './configuration';
import * as feedback from './feedback';
import * as texts from './texts';

export const configuration: Area = { tables: feedback.feedbackTables, files: [sections, texts, feedback] };
