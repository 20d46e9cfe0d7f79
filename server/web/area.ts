import type { Area } from '#server/service';
import { serveWebPages, webPagesPath } from './pages';

export const web: Area = { addresses: { [webPagesPath]: serveWebPages } };
