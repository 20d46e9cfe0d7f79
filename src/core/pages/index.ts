export { withQuery } from './links';
export type { PageParameters } from './names';
export { goBack, openPage, type PageProps, pushRouteLink } from './navigation';
export { decodeRouteParam, encodeRouteParam } from './parameters';
export { closeTopPage, currentPageName, type OpenPage, openPages, popUntilRoute, routeStackContains, topPage } from './stack';
