/*
 * Hands the service the menu routes and, by path, the handlers of the web pages and sanctions.
 */
import type { Area } from '#server/base/service';
import * as menus from './menus';
import { serveWebPages, webPagesPath } from './pages';
import { sanctionsPath, serveSanctions } from './sanctions';

export const web: Area = { files: [menus], addresses: { [webPagesPath]: serveWebPages, [sanctionsPath]: serveSanctions } };
