export { isNewUser, logout } from './session/login';
export { myProfile, myUserInfo, refreshMyProfile } from './session/myProfile';

/** Lets somebody add their phone number. */
export const bindPhone = async (): Promise<void> => (await import('./binding/bindPhone')).bindPhone();
