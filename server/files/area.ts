import type { Area } from '#server/service';
import { serveFiles } from './uploads';

export const files: Area = { addresses: { '/files/': serveFiles } };
