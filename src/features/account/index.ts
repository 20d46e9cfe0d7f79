export { isNewUser, logout, signedInUser } from './session/login';
export { changeMyProfile, changeMyUserInfo, myProfile, myUserInfo, refreshMyProfile } from './session/myProfile';

/** Lets somebody add their phone number. */
export const bindPhone = async (): Promise<void> => (await import('./binding/bindPhone')).bindPhone();
