import { create, fromBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { AnySchema, anyUnpack } from '@bufbuild/protobuf/wkt';
import { signal } from '@preact/signals';
import { logError, logInfo, logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { type OutsideCredential, type OutsidePlatform, obtainOutsideCredential } from '#platform/outsideAccounts';
import { App } from '#proto/app/app_pb';
import { Auth } from '#proto/auth/auth_pb';
import { type SocialInfo, SocialInfoSchema } from '#proto/core/user_pb';
import { Scope, type VerifySocialCredentialReqSchema } from '#proto/security/security_pb';
import { runWithLoading, showToast } from '#ui/overlay';
import { loginSession, setOutsideProfile } from './loginSession';
import { showFailure, signInWithValidatedToken } from './signIn';

const configKey = 'OUTSIDE_ACCOUNTS';

/** The name under which each provider knows this app; one without a name can't be asked. */
const clientIds = signal<Partial<Record<OutsidePlatform, string>>>({});

export async function loadOutsideAccounts(): Promise<void> {
  try {
    const { config } = await unaryCall(App.method.getAppConfigure, { keys: [configKey] }, { silent: true });
    const text = new TextDecoder().decode(config[configKey]);
    if (text) clientIds.value = JSON.parse(text);
  } catch (error) {
    logWarn('socialBtn', 'no word of other accounts', error);
  }
}

export const isOffered = (platform: OutsidePlatform): boolean => Boolean(clientIds.value[platform]);

/** Ways to sign in that have failed since the app was started */
const failed = new Set<OutsidePlatform>();
/** What to try after a way that failed; the page points at it. */
export const nextMethod = signal<OutsidePlatform | 'phone' | undefined>(undefined);

function proposeNext(platform: OutsidePlatform) {
  failed.add(platform);
  const others = (['google', 'facebook', 'line'] as const).filter((other) => isOffered(other) && !failed.has(other));
  nextMethod.value = others[0] ?? 'phone';
}

type Request = NonNullable<MessageInitShape<typeof VerifySocialCredentialReqSchema>['credential']>;

function credentialFor(platform: OutsidePlatform, { idToken, accessToken, openId, code }: OutsideCredential): Request {
  if (platform === 'facebook') return { case: 'facebookLoginIn', value: { accessToken, userId: openId } };
  if (platform === 'apple') return { case: 'signInWithApple', value: { credential: { case: 'identityToken', value: idToken } } };
  if (platform === 'line') return { case: 'lineLogin', value: { code } };
  return { case: 'googleSignIn', value: { idToken, accessToken } };
}

/** Asks the provider who it is, and signs that person in or lets them go on to a new account. */
export async function signInWithOutsideAccount(platform: OutsidePlatform): Promise<void> {
  const clientId = clientIds.value[platform];
  nextMethod.value = undefined;
  if (!clientId) {
    showToast(lookupMessage('am_fix_translation_167'));
    return proposeNext(platform);
  }
  const credential = await obtainOutsideCredential(platform, clientId).catch((error) => logError('socialBtn', platform, error));
  if (!credential) {
    showToast(lookupMessage('login_fail'));
    return proposeNext(platform);
  }
  try {
    await runWithLoading(() => verifyOutsideCredential(credentialFor(platform, credential)));
  } catch (error) {
    logError('socialBtn', 'social btn exception', error);
    await showFailure(error);
    proposeNext(platform);
  }
}

async function verifyOutsideCredential(credential: Request) {
  const request = { scopes: [Scope.SIGN_IN, Scope.SIGN_UP], credential };
  const { token } = await unaryCall(Auth.method.verifySocialCredentialAndSignUp, request);
  const { rawToken = '', bindedUid } = token ?? {};
  if (await signInWithValidatedToken(rawToken, bindedUid)) return;
  const profile = profileInToken(rawToken);
  setOutsideProfile(profile);
  if (profile.nickname) loginSession.nickname.value = profile.nickname;
  void openPage('login/registerBasicFill');
}

/** What the service says about the person in the readable part of their token. */
function profileInToken(token: string): SocialInfo {
  try {
    const { sub } = JSON.parse(new TextDecoder().decode(bytesOf(token.split('.')[1] ?? '')));
    const told = anyUnpack(fromBinary(AnySchema, bytesOf(sub)), SocialInfoSchema);
    if (told) return told;
  } catch {
    logInfo('verifySocial', 'the token tells nothing about the person');
  }
  return create(SocialInfoSchema); // who comes from elsewhere needs no password here, whatever is known of them
}

const bytesOf = (base64: string) => Uint8Array.from(atob(base64.replaceAll('-', '+').replaceAll('_', '/')), (char) => char.charCodeAt(0));
