import type { MessageInitShape } from '@bufbuild/protobuf';
import { openPage, routeStackContains } from '#core/pages';
import { errorCodeText, ServiceError, unaryCall } from '#core/rpc';
import { currentLanguage, lookupMessage, type PlainMessageKey } from '#l10n';
import { deviceId } from '#platform/device';
import { Auth, type SignUpRequestSchema } from '#proto/auth/auth_pb';
import { Gender } from '#proto/core/enums_pb';
import { runWithLoading, showToast } from '#ui/overlay';
import { countryFor } from '../countries/countries';
import { keepLogin } from '../session/login';
import { deviceStatistics } from '../signIn/deviceStatistics';
import { chosenFace, drawnFaceKey, loginSession, outsideProfile } from '../signIn/loginSession';
import { finishSignIn, PasswordPurpose, showFailure } from '../signIn/signIn';
import { sendNewFace } from './newFace';
import { markRegistration } from './registration';

export const longestName = 24;
const defaultBirthday = { year: 2000, month: 1, day: 1 };
const LONGEST_UPLOAD_MS = 5000;

/** What is missing before the account can be made; the first thing only. */
function checkBasicInfo(asksGender: boolean): PlainMessageKey | undefined {
  const { nickname, gender } = loginSession;
  const name = nickname.value.trim();
  if (!name) return 'login_reg_basic_need_name_toast';
  if (name.length > longestName) return 'login_reg_basic_name_too_long_toast';
  if (asksGender && !gender.value) return 'home_playmate_select_hint';
  return undefined;
}

/** Where a new person is from, as far as they have told */
export const newCountry = (): string | undefined => outsideProfile.value?.country || loginSession.countryCode.value || countryFor()?.code;

/** Who has taken too long proves anew who they are, in the same way as before. */
function beginAgain() {
  if (outsideProfile.peek()) void openPage('login', {}, { clearStack: true });
  else void openPage(routeStackContains('login/email') ? 'login/email' : 'login/phone', {}, { beneath: ['login'], clearStack: true });
}

/** Makes the account and lets the new person in. */
export async function signUp(asksGender: boolean): Promise<void> {
  const missing = checkBasicInfo(asksGender);
  if (missing) return showToast(lookupMessage(missing));
  // The password is never stored, so it is gone when the app was closed in between.
  const lacksPassword = () => !outsideProfile.value && !loginSession.password.value;
  if (lacksPassword()) await openPage('login/phone/password', { type: PasswordPurpose.choose });
  if (lacksPassword()) return;

  const picture = chosenFace.value;
  try {
    const accepted = await runWithLoading(requestSignUp, lookupMessage('login_reg_basic_registering'));
    keepLogin(accepted, true);
    markRegistration();
    // Friends see the new face from the first moment, unless it takes long to arrive.
    const upload = picture && !accepted.avatarUploaded ? sendNewFace(picture) : Promise.resolve(true);
    await runWithLoading(
      () => Promise.race([upload, new Promise((done) => setTimeout(done, LONGEST_UPLOAD_MS))]),
      lookupMessage('login_reg_basic_registering'),
    );
    finishSignIn();
    chosenFace.value = undefined;
    if (!(await upload)) showToast(lookupMessage('camera_check_upload_fail_toast'));
  } catch (error) {
    await showFailure(error);
    if (error instanceof ServiceError && errorCodeText(error) === 'INVALID_VALIDATED_TOKEN') beginAgain();
  }
}

/** Who tries again after a lost answer is the person whose account was made before. */
async function requestSignUp() {
  const { validatedToken, nickname, gender, password, invitationCode } = loginSession;
  const outside = outsideProfile.value;
  const picture = chosenFace.value;
  const request: MessageInitShape<typeof SignUpRequestSchema> = {
    validatedToken: validatedToken.value,
    nickname: nickname.value.trim(),
    gender: gender.value || Gender.MALE,
    birthday: outside?.birthday ?? defaultBirthday,
    country: newCountry(),
    language: currentLanguage.value,
    password: password.value,
    invCode: invitationCode.value.trim(),
    avatar: picture
      ? { case: undefined }
      : outside?.avatarUrl
        ? { case: 'url', value: outside.avatarUrl }
        : { case: 'avatarKey', value: drawnFaceKey },
    bylinkDeviceId: deviceId(),
    statisticsInfo: await deviceStatistics(),
  };
  return unaryCall(Auth.method.signUp, request, { once: true });
}
