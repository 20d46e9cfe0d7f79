export { openLink, openWebPage } from './openWebPage';
