import type { Area } from '#server/service';
import { serveWebPages, webPagesPath } from './pages';
import { sanctionsPath, serveSanctions } from './sanctions';

export const web: Area = { addresses: { [webPagesPath]: serveWebPages, [sanctionsPath]: () => serveSanctions } };
