export type { OpenOptions, Transition } from './links';
export type { PageName, PageParameters } from './names';
export { openPage, type PageProps, pushRouteLink } from './navigation';
export { encodeRouteParam } from './parameters';
export { closeTopPage, currentPageName, goBack, type OpenPage, openPages, popUntilRoute, routeStackContains, topPage } from './stack';
