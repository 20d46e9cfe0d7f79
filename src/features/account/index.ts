export { isNewUser, logout, signedInUser } from './session/login';
export { changeMyProfile, changeMyUserInfo, myProfile, myUserInfo, refreshMyProfile } from './session/myProfile';
