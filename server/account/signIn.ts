/*
 * Lets people in by password, validated token or refresh token, and out again. An outside account
 * is first turned into a validated token, which then signs in like one that was earned by a code.
 * Password and validated token meet in `signIn`, which refuses the banned, ends sessions elsewhere
 * and opens a new one; a refresh token only prolongs the session it belongs to. Each way in ends
 * in `signedIn`, so the app gets the same answer from all of them. Slow work comes before the
 * returned functions, which do the writing.
 */
import { Code, type HandlerContext } from '@connectrpc/connect';
import { Auth, KickOutReason } from '#proto/auth/auth_pb';
import { UserInfoSchema } from '#proto/core/user_pb';
import { Scope } from '#proto/security/security_pb';
import { addressIn, callerOf, deviceOf, languageOf, tokenOf } from '#server/base/caller';
import { createLimit } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { allCountries, regionOf } from '#server/configuration/countries';
import { isNew, ownUserInfoOf } from '#server/profile/people';
import { type Account, accountOf, signOutElsewhere } from './accounts';
import { emailKey, forgetValidatedToken, issueValidatedToken, phoneKey, validatedReceiver } from './codes';
import { needsInvitation } from './invitations';
import { describeInToken, verifyOutsideAccount } from './outsideAccounts';
import { passwordMatches } from './passwords';
import { endSessionOf, openSession, renewSession, type Tokens } from './sessions';
import { createTries, type Tries } from './tries';

/** So many outside accounts come from one address within an hour. */
const MOST_PROOFS = 100;
/** From one address one learns of so many numbers and mailboxes within an hour whether they have an account. */
const MOST_CHECKS = 100;

const wrongPassword = () => refusal(Code.InvalidArgument, 'INVALID_PASSWORD', 'The account or the password is wrong');

async function accountByPassword(
  service: Service,
  identifier: string,
  password: string,
  context: HandlerContext,
  countTry: Tries,
): Promise<Account> {
  const receiver = identifier.includes('@') ? `email ${emailKey(identifier)}` : `phone ${phoneKey(identifier)}`;
  // Counted before the password is compared, so that tries sent side by side are all seen. Only a
  // right password reaches `wasRight`.
  const wasRight = countTry(receiver, context);
  const account = accountOf(service, receiver);
  // An unknown account, one without a password and a wrong password all get the same answer, which
  // doesn't tell which it was.
  if (!account?.password || !(await passwordMatches(password, account.password))) throw wrongPassword();
  wasRight();
  return account;
}

function refuseBanned({ uid, ban_reason }: Account) {
  // Null alone means not banned; any text is the reason, and is shown to the person.
  if (ban_reason === null) return;
  throw refusal(Code.PermissionDenied, 'BAN_ACCOUNT', ban_reason, { desc: UserInfoSchema, value: { uid } });
}

/** What others do is told to people in the language in which they use the app now. */
function keepLanguage({ database }: Service, uid: bigint, context: HandlerContext): void {
  // Without the header the language that was stored last stays.
  if (context.requestHeader.has('accept-language'))
    database.run('UPDATE profile SET language = ? WHERE uid = ?', [languageOf(context), uid]);
}

/** What every way in answers: who it is, and what opens the service to them. */
export function signedIn(service: Service, uid: bigint, oauthInfo: Tokens) {
  const userInfo = ownUserInfoOf(service, uid);
  const countryCode = userInfo.country ?? '';
  return { oauthInfo, userInfo, isNew: isNew(service, uid), geo: { countryCode, region: regionOf(countryCode) } };
}

function accountByToken(service: Service, token: string): Account | undefined {
  const account = accountOf(service, validatedReceiver(service, token, Scope.SIGN_IN));
  // Forgotten only when there is an account: a newcomer needs the same token again to sign up.
  if (account) forgetValidatedToken(service, token);
  return account;
}

function signIn(service: Service, account: Account | undefined, context: HandlerContext) {
  if (!account) throw refusal(Code.NotFound, 'USER_NOT_FOUND', 'There is no such account yet');
  // The ban is checked first, so that a refused sign-in doesn't end sessions on other devices. The
  // new session is opened last, after the others have been ended.
  refuseBanned(account);
  signOutElsewhere(service, account.uid, deviceOf(context), KickOutReason.SIGNIN_ELSEWHERE);
  keepLanguage(service, account.uid, context);
  return signedIn(service, account.uid, openSession(service, account.uid, deviceOf(context)));
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  const passwordTries = createTries(service, 30, 10);
  const proofs = createLimit(MOST_PROOFS, 60, service.now);
  const checks = createLimit(MOST_CHECKS, 60, service.now);

  router.rpc(Auth.method.checkPhone, ({ phone }, context) => {
    checks.count(addressIn(context));
    const receiver = `phone ${phoneKey(phone)}`;
    const signedUp = Boolean(accountOf(service, receiver));
    // Only a number without an account can need an invitation code; who has signed up gets false.
    return { signedUp, needInvitedCode: !signedUp && needsInvitation(receiver) };
  });
  router.rpc(Auth.method.checkEmail, ({ email }, context) => {
    checks.count(addressIn(context));
    return { signedUp: Boolean(accountOf(service, `email ${emailKey(email)}`)) };
  });
  // The country is derived from the language header, not from the network address: `id` is
  // expanded to `id-Latn-ID` and gives `ID`.
  router.rpc(Auth.method.getSupportCountries, (_request, context) => ({
    countries: allCountries(languageOf(context)),
    // Firefox and Safari often name the language alone.
    ipCountryCode: new Intl.Locale(context.requestHeader.get('system-language') || 'id-ID').maximize().region ?? 'ID',
  }));

  router.rpc(Auth.method.verifySocialCredentialAndSignUp, async (request, context) => {
    // Counted before the provider is asked, since each proof can cost requests to other servers.
    proofs.count(addressIn(context));
    const profile = await verifyOutsideAccount(service, request, context.requestHeader.get('host') ?? '');
    // The platform is part of the key because two providers may use the same identifier. Encoding
    // keeps spaces out of the last part: `a b` becomes `a%20b`.
    const receiver = `outside ${profile.platform} ${encodeURIComponent(profile.userIdentifier)}`;
    return () => {
      // One token carries both scopes, so the app can go on to either without asking the provider
      // again.
      const rawToken = issueValidatedToken(service, receiver, [Scope.SIGN_IN, Scope.SIGN_UP], describeInToken(profile));
      return { token: { rawToken, bindedUid: accountOf(service, receiver)?.uid ?? 0n, socialInfo: profile } };
    };
  });

  router.rpc(Auth.method.signIn, async ({ credential }, context) => {
    const token = credential.case === 'validatedToken' ? credential.value : '';
    // Only a password has to be waited for; every other kind of credential is handled as a
    // validated token.
    if (credential.case !== 'passwordCredential') return () => signIn(service, accountByToken(service, token), context);
    const { identifier, password } = credential.value;
    const account = await accountByPassword(service, identifier, password, context, passwordTries);
    return () => signIn(service, account, context);
  });

  router.rpc(Auth.method.signInWithRefreshToken, ({ credential }, context) => {
    const renewed = credential.case === 'refreshToken' ? renewSession(service, credential.value) : undefined;
    if (!renewed) throw refusal(Code.Unauthenticated, 'SESSION_ENDED', 'Please sign in again');
    // The session has just been prolonged by its refresh token, so a ban must be looked up here.
    // Its `uid` refers to an account, which is why a row is expected.
    refuseBanned(database.get<Account>('SELECT uid, password, ban_reason FROM account WHERE uid = ?', [renewed.uid])!);
    keepLanguage(service, renewed.uid, context);
    return signedIn(service, renewed.uid, renewed.tokens);
  });

  router.rpc(Auth.method.signOut, (_request, { requestHeader }) => {
    // A token that isn't valid leads to session 0, which no row has, so signing out then changes
    // nothing and still succeeds.
    endSessionOf(service, tokenOf(requestHeader));
    return {};
  });

  router.rpc(Auth.method.cancelAccount, (_request, context) => {
    const uid = callerOf(context);
    // One transaction, so that a person is forgotten entirely or not at all.
    database.transaction(() => service.forgetPerson(uid));
    return {};
  });

  router.rpc(Auth.method.deferReportAppCampaign, () => ({}));
}
