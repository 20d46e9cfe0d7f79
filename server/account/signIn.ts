import { Code, type HandlerContext } from '@connectrpc/connect';
import { sharerIn } from '#core/sharedLinks';
import { findLanguage } from '#l10n/languageNames';
import { Auth, KickOutReason, type SignInRequest } from '#proto/auth/auth_pb';
import { UserInfoSchema } from '#proto/core/user_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { Scope } from '#proto/security/security_pb';
import { addressIn, callerOf, deviceOf, languageOf, tokenOf } from '#server/caller';
import { type NewMessage, sendMessage } from '#server/chat/messages';
import { allCountries, countryOf, regionOf } from '#server/configuration/countries';
import { named } from '#server/configuration/names';
import { tellNewcomer } from '#server/contacts/newcomers';
import { follow } from '#server/contacts/newFollowers';
import { isUploaded } from '#server/files/uploads';
import { addToBackpack } from '#server/gifts/backpack';
import { giftBox } from '#server/gifts/giftList';
import { createLimit } from '#server/limits';
import { notify } from '#server/notices';
import { coverUrl } from '#server/pictures/pictures';
import { isNew, ownUserInfoOf, soundBirthday } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { hasMoved, moveCoins } from '#server/wallet/wallet';
import { type Account, accountOf, createPerson, signOutElsewhere } from './accounts';
import { emailKey, forgetValidatedToken, issueValidatedToken, phoneKey, validatedReceiver } from './codes';
import { hostOf, needsInvitation } from './invitations';
import { describeInToken, verifyOutsideAccount } from './outsideAccounts';
import { hashPassword, passwordMatches, soundPassword } from './passwords';
import { endSessionOf, endSessions, openSession, renewSession, type Tokens } from './sessions';
import { createTries, type Tries } from './tries';

/** Enough to try the gifts before one buys coins. */
const WELCOME_COINS = 1000;
/** It goes out with every word that the person says. */
const LONGEST_URL = 1000;
/** How often one proof of a number can be tried: each new password costs the service some time. */
export const MOST_USES = 10;
/** So many outside accounts come from one address within an hour. */
const MOST_PROOFS = 100;
/** Roses to give away at once, and a box to open. */
const WELCOME_GIFTS = [
  { id: 1, amount: 10 },
  { id: giftBox.id, amount: 1 },
];

const wrongPassword = () => refusal(Code.InvalidArgument, 'INVALID_PASSWORD', 'The account or the password is wrong');

async function accountByPassword(
  service: Service,
  identifier: string,
  password: string,
  context: HandlerContext,
  countTry: Tries,
): Promise<Account> {
  const receiver = identifier.includes('@') ? `email ${emailKey(identifier)}` : `phone ${phoneKey(identifier)}`;
  const wasRight = countTry(receiver, context);
  const account = accountOf(service, receiver);
  if (!account?.password || !(await passwordMatches(password, account.password))) throw wrongPassword();
  wasRight();
  return account;
}

function refuseBanned({ uid, ban_reason }: Account) {
  if (ban_reason === null) return;
  throw refusal(Code.PermissionDenied, 'BAN_ACCOUNT', ban_reason, { desc: UserInfoSchema, value: { uid } });
}

/** What others do is told to people in the language in which they use the app now. */
function keepLanguage({ database }: Service, uid: bigint, context: HandlerContext): void {
  if (context.requestHeader.has('accept-language'))
    database.run('UPDATE profile SET language = ? WHERE uid = ?', [languageOf(context), uid]);
}

function signedIn(service: Service, uid: bigint, oauthInfo: Tokens) {
  const userInfo = ownUserInfoOf(service, uid);
  const countryCode = userInfo.country ?? '';
  return { oauthInfo, userInfo, isNew: isNew(service, uid), geo: { countryCode, region: regionOf(countryCode) } };
}

async function signIn(service: Service, { credential }: SignInRequest, context: HandlerContext, passwordTries: Tries) {
  let account: Account | undefined;
  if (credential.case === 'passwordCredential') {
    const { identifier, password } = credential.value;
    account = await accountByPassword(service, identifier, password, context, passwordTries);
  } else if (credential.case === 'validatedToken') {
    account = accountOf(service, validatedReceiver(service, credential.value, Scope.SIGN_IN));
    if (account) forgetValidatedToken(service, credential.value);
  }
  if (!account) throw refusal(Code.NotFound, 'USER_NOT_FOUND', 'There is no such account yet');
  refuseBanned(account);
  signOutElsewhere(service, account.uid, deviceOf(context), KickOutReason.SIGNIN_ELSEWHERE);
  keepLanguage(service, account.uid, context);
  return signedIn(service, account.uid, openSession(service, account.uid, deviceOf(context)));
}

/** The account of the app itself, which tells its news */
const VEMO = { type: PeerType.SYSTEM, id: 10_000n };
const welcome: NewMessage['payload'] = {
  content: {
    case: 'imageText',
    value: {
      image: coverUrl('party-popper', ['19E59D', '4D88FF']),
      localizableTitle: { id: 'login_reg_basic_title', defaultValue: 'Welcome to Vemo' },
      localizableContent: { id: 'new_user_welcome_channel_at_msg_2', defaultValue: 'Come and play with us' },
      url: 'ombrel://main?tab=entertainment',
    },
  },
};

/** The number stays taken: others still have what it has written to them. */
export function forgetPerson(service: Service, uid: bigint): void {
  const { database, now } = service;
  endSessions(service, uid);
  for (const table of ['outside_account', 'known_device']) database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
  database.run("UPDATE account SET phone = NULL, email = NULL, password = NULL, scopes = '[]', cancelled_at = ? WHERE uid = ?", [
    now(),
    uid,
  ]);
  service.endUserPushes(uid);
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  const passwordTries = createTries(service, 30, 10);
  const uses = createLimit(MOST_USES, 60, service.now);
  const proofs = createLimit(MOST_PROOFS, 60, service.now);

  router.rpc(Auth.method.checkPhone, ({ phone }) => {
    const signedUp = Boolean(accountOf(service, `phone ${phoneKey(phone)}`));
    return { signedUp, needInvitedCode: !signedUp && needsInvitation(phone) };
  });
  router.rpc(Auth.method.checkEmail, ({ email }) => ({ signedUp: Boolean(accountOf(service, `email ${emailKey(email)}`)) }));
  router.rpc(Auth.method.getSupportCountries, (_request, context) => ({
    countries: allCountries(languageOf(context)),
    // Firefox and Safari often name the language alone.
    ipCountryCode: new Intl.Locale(context.requestHeader.get('system-language') || 'id-ID').maximize().region ?? 'ID',
  }));

  router.rpc(Auth.method.verifySocialCredentialAndSignUp, async (request, context) => {
    proofs.count(addressIn(context));
    const profile = await verifyOutsideAccount(service, request, context.requestHeader.get('host') ?? '');
    const receiver = `outside ${profile.platform} ${encodeURIComponent(profile.userIdentifier)}`;
    const rawToken = issueValidatedToken(service, receiver, [Scope.SIGN_IN, Scope.SIGN_UP], describeInToken(profile));
    return { token: { rawToken, bindedUid: accountOf(service, receiver)?.uid ?? 0n, socialInfo: profile } };
  });

  router.rpc(Auth.method.signIn, (request, context) => signIn(service, request, context, passwordTries));

  router.rpc(Auth.method.signInWithRefreshToken, ({ credential }, context) => {
    const renewed = credential.case === 'refreshToken' ? renewSession(service, credential.value) : undefined;
    if (!renewed) throw refusal(Code.Unauthenticated, 'SESSION_ENDED', 'Please sign in again');
    refuseBanned(database.get<Account>('SELECT uid, password, ban_reason FROM account WHERE uid = ?', [renewed.uid])!);
    keepLanguage(service, renewed.uid, context);
    return signedIn(service, renewed.uid, renewed.tokens);
  });

  router.rpc(Auth.method.signUp, async (request, context) => {
    const nickname = request.nickname.trim();
    if (!nickname) throw refusal(Code.InvalidArgument, 'INVALID_NICKNAME', 'Please choose a nickname');
    const receiver = validatedReceiver(service, request.validatedToken, Scope.SIGN_UP);
    uses.count(request.validatedToken);
    const { year, month, day } = request.birthday ?? { year: 0, month: 0, day: 0 };
    // Apps send this day for whom they haven't asked: nobody shall be of an age that they never told.
    const isTold = year > 0 && !(year === 2000 && month === 1 && day === 1);
    const host = request.invCode && hostOf(service, request.invCode);
    const password = request.password && (await hashPassword(soundPassword(request.password)));
    const uid = database.transaction(() => {
      if (accountOf(service, receiver))
        throw refusal(Code.AlreadyExists, 'ALREADY_SIGNED_UP', 'This account exists already, please sign in');
      const created = createPerson(service, {
        nickname,
        gender: request.gender,
        birthday: isTold ? soundBirthday(year, month, day, service.now()) : undefined,
        country: countryOf(request.country || request.clientCountry, 'en')?.code,
        language: findLanguage([request.language]) ?? languageOf(context),
        avatarKey: request.avatar.case === 'avatarKey' && isUploaded(service, 'image', request.avatar.value) ? request.avatar.value : '',
        avatarUrl: request.avatar.case === 'url' ? request.avatar.value.slice(0, LONGEST_URL) : '',
      });
      const [kind, value, identifier] = receiver.split(' ');
      if (kind === 'phone') database.run('UPDATE account SET phone = ? WHERE uid = ?', [value, created]);
      else if (kind === 'email') database.run('UPDATE account SET email = ? WHERE uid = ?', [value, created]);
      else database.run('INSERT INTO outside_account VALUES (?, ?, ?)', [Number(value), identifier, created]);
      if (password) database.run('UPDATE account SET password = ? WHERE uid = ?', [password, created]);
      forgetValidatedToken(service, request.validatedToken);
      // Once for each number or mailbox, however often its account is deleted and made anew. Who came by an invitation has
      // not shown that the number is theirs.
      const requestId = `welcome ${service.seal.sign(receiver)}`;
      if (!needsInvitation(value ?? '') && !hasMoved(service, requestId)) {
        moveCoins(service, { requestId, to: created, amount: WELCOME_COINS, reason: 'welcome' });
        for (const { id, amount } of WELCOME_GIFTS) addToBackpack(service, created, id, amount);
      }
      sendMessage(service, { sender: VEMO, receiver: { type: PeerType.USER, id: created }, payload: welcome });
      // Anybody can know a code: whether the two become friends is for who has invited to say.
      if (host) follow(service, created, host);
      return created;
    });
    tellNewcomer(service, uid, nickname);
    const sharer = sharerIn(request.statisticsInfo?.shareTrace ?? '');
    if (sharer && sharer !== host) {
      const text = (language: string) => named('Has come to Vemo by your link', language);
      notify(service, sharer, { type: PushType.PUSH_TYPE_FOLLOW, by: uid, text, link: `ombrel://myHome?uid=${uid}` });
    }
    return { ...signedIn(service, uid, openSession(service, uid, deviceOf(context))), avatarUploaded: Boolean(request.avatar.case) };
  });

  router.rpc(Auth.method.signOut, (_request, { requestHeader }) => {
    endSessionOf(service, tokenOf(requestHeader));
    return {};
  });

  router.rpc(Auth.method.cancelAccount, (_request, context) => {
    const uid = callerOf(context);
    database.transaction(() => service.forgetPerson(uid));
    return {};
  });

  router.rpc(Auth.method.deferReportAppCampaign, () => ({}));
}
