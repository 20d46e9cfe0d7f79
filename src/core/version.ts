export { version as appVersion } from '../../package.json';

/** Which of the apps for this service this one is */
export const packageId = 'ombrel-international';
