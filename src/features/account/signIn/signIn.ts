import type { MessageInitShape } from '@bufbuild/protobuf';
import { openPage, popUntilRoute, routeStackContains } from '#core/pages';
import { errorCodeText, errorDetail, ServiceError, unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { NamedCountry } from '#l10n/countries';
import { Auth, type SignInRequestSchema } from '#proto/auth/auth_pb';
import { UserInfoSchema } from '#proto/core/user_pb';
import { Scope, Security } from '#proto/security/security_pb';
import { runWithLoading, showToast } from '#ui/overlay';
import { settleFace } from '../register/newFace';
import { markRegistration } from '../register/registration';
import { keepLogin, refusalText, runMode } from '../session/login';
import { showAccountBannedDialog } from './accountBanned';
import { deviceStatistics } from './deviceStatistics';
import { loginSession, resetLoginSession, setOutsideProfile } from './loginSession';
import { readPhoneNumber } from './phoneNumber';

/** What the code page is for, as its parameter "type" says. */
export const CodePurpose = { signIn: 0, resetPassword: 1, signUp: 2 } as const;
/** What the password page is for, as its parameter "type" says. */
export const PasswordPurpose = { signIn: 0, choose: 1, reset: 2 } as const;

export const shortestPassword = 6;
export const longestPassword = 24;

const signInScopes = [Scope.SIGN_IN, Scope.SIGN_UP];
const scopesFor = (purpose: number) => (purpose === CodePurpose.resetPassword ? [Scope.RESET_PASSWORD] : signInScopes);

/** Where the code goes: to the mailbox or to the phone that was entered. */
const receiverOf = (byEmail: boolean) => ({
  receiver: byEmail
    ? { case: 'email' as const, value: loginSession.email.value }
    : { case: 'mobile' as const, value: loginSession.phone.value },
});

/** Says why a step failed. The page stays as it is, for another try. */
export async function showFailure(error: unknown): Promise<void> {
  if (!(error instanceof ServiceError)) throw error;
  const text = refusalText(error) || lookupMessage('login_fail');
  const reason = errorCodeText(error);
  if (reason === 'BAN_ACCOUNT') return showAccountBannedDialog(text, errorDetail(error, UserInfoSchema)?.uid);
  showToast(text);
  if (reason === 'DEVICE_ID_REG_LIMIT') void openPage('login', {}, { clearStack: true });
}

/** Runs one step under the cover that says what goes on, and tells when it fails. */
async function step(text: string, action: () => Promise<void>): Promise<void> {
  try {
    await runWithLoading(action, text);
  } catch (error) {
    await showFailure(error);
  }
}

async function requestCode(byEmail: boolean, purpose: number) {
  await unaryCall(Security.method.requestVerificationCode, { scopes: scopesFor(purpose), receiver: receiverOf(byEmail) });
  loginSession.codeSentAt.value = `${Date.now()}`;
}

function openCodePage(byEmail: boolean, type: number) {
  void openPage(byEmail ? 'login/phone/emailCode' : 'login/phone/code', { type });
}

/** "Next" of the phone page: to the password of a known number, else to its code or an invitation. */
export const checkPhoneAccount = (country: NamedCountry | undefined, typed: string) =>
  step('', async () => {
    const { phone, countryCode } = await readPhoneNumber(country, typed);
    setOutsideProfile(undefined); // of another try
    loginSession.phone.value = phone;
    loginSession.countryCode.value = countryCode;
    const { signedUp, needInvitedCode, isCn } = await unaryCall(Auth.method.checkPhone, { phone });
    if (needInvitedCode) void openPage('login/inviteCode');
    else if (signedUp) void openPage('login/phone/password', { type: PasswordPurpose.signIn, showCodeLogin: !isCn });
    else await sendCode(false, CodePurpose.signIn);
  });

/** "Next" of the e-mail page. */
export const checkEmailAccount = (country: NamedCountry | undefined, email: string) =>
  step('', async () => {
    setOutsideProfile(undefined);
    loginSession.email.value = email;
    loginSession.countryCode.value = country?.code ?? '';
    const { signedUp } = await unaryCall(Auth.method.checkEmail, { email });
    if (signedUp) void openPage('login/phone/password', { type: PasswordPurpose.signIn, showCodeLogin: false, isEmailLogin: true });
    else await sendCode(true, CodePurpose.signIn);
  });

const sendCode = (byEmail: boolean, purpose: number) =>
  runWithLoading(async () => {
    await requestCode(byEmail, purpose);
    openCodePage(byEmail, purpose);
  }, lookupMessage('login_pwd_requesting_code'));

/** Sends a code and opens its page: for a forgotten password, or to sign in without one. */
export const signInWithCodeInstead = (byEmail: boolean, purpose: number) => step('', () => sendCode(byEmail, purpose));

/** True when another code is on its way. */
export async function resendCode(byEmail: boolean, purpose: number): Promise<boolean> {
  let sent = false;
  await step('', async () => {
    await requestCode(byEmail, purpose);
    sent = true;
  });
  return sent;
}

/** Checks a code and goes on: to home, or to the password that the person now has to choose. Fails when the code is refused. */
export async function submitCode(byEmail: boolean, purpose: number, code: string): Promise<void> {
  const isReset = purpose === CodePurpose.resetPassword;
  await runWithLoading(
    async () => {
      const request = { scopes: scopesFor(purpose), receiver: receiverOf(byEmail), code };
      // A code is good only once, also when the answer to it got lost.
      const { token } = await unaryCall(Security.method.verifyVerificationCode, request, { once: true });
      const rawToken = token?.rawToken ?? '';
      // In place of the code's page: the code is good only once, so nobody should come back to it.
      if (isReset) {
        void openPage('login/phone/password', { type: PasswordPurpose.reset, token: rawToken, isEmailLogin: byEmail }, { replace: true });
      } else if (!(await signInWithValidatedToken(rawToken, token?.bindedUid))) {
        void openPage('login/phone/password', { type: PasswordPurpose.choose, isEmailLogin: byEmail }, { replace: true });
      }
    },
    lookupMessage(isReset ? 'login_code_forget_verifying' : 'login_pwd_login_loading'),
  );
}

/** False when the checked number, mailbox or outside account has no account here yet. */
export async function signInWithValidatedToken(rawToken: string, boundUid = 0n): Promise<boolean> {
  loginSession.validatedToken.value = rawToken;
  if (!boundUid) return false;
  await signIn({ case: 'validatedToken', value: rawToken });
  return true;
}

async function signIn(credential: NonNullable<MessageInitShape<typeof SignInRequestSchema>['credential']>) {
  const request = { credential, statisticsInfo: await deviceStatistics(), runMode: runMode() };
  const accepted = await unaryCall(Auth.method.signIn, request, { once: true });
  // They made the account a moment ago, and closed the app before they heard of it.
  const isFirstVisit = accepted.isNew && accepted.userInfo?.nickname === loginSession.nickname.value.trim();
  keepLogin(accepted, isFirstVisit);
  if (isFirstVisit) markRegistration();
  void settleFace(isFirstVisit);
  finishSignIn();
}

/** Replaces the pages of signing in by home. */
export function finishSignIn(): void {
  resetLoginSession();
  void openPage('main', {}, { clearStack: true, transition: 'fadeIn' });
}

/** "Next" of the password page. */
export async function submitPassword(purpose: number, password: string, byEmail: boolean, token = ''): Promise<void> {
  if (password.length < shortestPassword) return;
  if (purpose === PasswordPurpose.choose) {
    loginSession.password.value = password;
    if (routeStackContains('login/registerBasicFill')) popUntilRoute('login/registerBasicFill');
    else void openPage('login/registerBasicFill');
    return;
  }
  const identifier = receiverOf(byEmail).receiver.value;
  const isReset = purpose === PasswordPurpose.reset;
  const enter = () => signIn({ case: 'passwordCredential', value: { identifier, password } });
  await step(lookupMessage(isReset ? 'login_pwd_reset_requesting_code' : 'login_pwd_login_loading'), async () => {
    try {
      if (isReset) await unaryCall(Security.method.resetPassword, { validatedToken: token, password });
    } catch (refusal) {
      if (!(refusal instanceof ServiceError) || errorCodeText(refusal) !== 'INVALID_VALIDATED_TOKEN') throw refusal;
      // It is the new password already when the service took it before, and only a later answer got lost.
      return enter().catch(() => Promise.reject(refusal));
    }
    await enter();
  });
}

/** "Next" of the invitation page: whoever was invited needs no code, only a password. */
export const submitInvitationCode = (codeId: string) =>
  step('', async () => {
    const request = { codeId, scopes: signInScopes, phone: loginSession.phone.value };
    const { rawToken } = await unaryCall(Security.method.checkInvitationCode, request);
    loginSession.invitationCode.value = codeId;
    loginSession.validatedToken.value = rawToken;
    void openPage('login/phone/password', { type: PasswordPurpose.choose });
  });
