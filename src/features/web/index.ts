export { openLink, openWebPage, type WebPageOptions } from './openWebPage';
