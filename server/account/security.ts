/*
 * Proves that somebody holds a number or mailbox, and lets them use that proof. A code is sent to
 * the receiver and exchanged for a validated token, which then resets a password or binds a phone
 * number. Each token is tied to a receiver and to scopes, and is forgotten once it has done its
 * work here. A first bound number also earns coins and a decoration.
 */
import { Code } from '@connectrpc/connect';
import { KickOutReason } from '#proto/auth/auth_pb';
import { Scope, Security } from '#proto/security/security_pb';
import { callerOf, deviceOf } from '#server/base/caller';
import { createLimit } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { giveDecoration } from '#server/profile/wardrobe';
import { hasMoved, moveCoins } from '#server/wallet/wallet';
import { accountOf, bindReceiver, signOutElsewhere } from './accounts';
import { exchangeCode, forgetValidatedToken, MOST_USES, receiverKey, sendCode, validatedReceiver } from './codes';
import { needsInvitation } from './invitations';
import { hashPassword, soundPassword } from './passwords';
import { createGuesses, createTries } from './tries';

/** A thank you for a number by which a lost account can be found again. */
const BINDING_COINS = 30;
const BINDING_FRAME = 103;
const BINDING_FRAME_DAYS = 7;

/** Once for each person, however often they change their number, and once for each number, whoever has it. */
function thankForNumber(service: Service, uid: bigint, receiver: string): void {
  // The id depends on the number alone and holds its seal, so the payment doesn't show the number
  // itself. `hasMoved` finds it again under whichever account the number turns up.
  const requestId = `phone bound ${service.seal.sign(receiver)}`;
  const hadCoins = service.database.get("SELECT 1 FROM payment WHERE to_uid = ? AND reason = 'phone bound'", [uid]);
  if (hadCoins || hasMoved(service, requestId)) return;
  moveCoins(service, { requestId, to: uid, amount: BINDING_COINS, reason: 'phone bound' });
  giveDecoration(service, uid, BINDING_FRAME, BINDING_FRAME_DAYS);
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  const countTry = createTries(service, 100, 60);
  const guess = createGuesses(service);
  const uses = createLimit(MOST_USES, 60, service.now);
  router.rpc(Security.method.requestVerificationCode, ({ scopes, receiver }, context) => {
    const key = receiverKey(receiver);
    countTry(key, context);
    // Where only who is invited may sign up, a code lets back in who is here already.
    const purposes = needsInvitation(key) ? scopes.filter((scope) => scope !== Scope.SIGN_UP) : scopes;
    sendCode(service, key, deviceOf(context), purposes);
    return {};
  });

  router.rpc(Security.method.verifyVerificationCode, ({ scopes, receiver, code }, context) => {
    const key = receiverKey(receiver);
    // The exchange runs inside `guess`, so that attempts at a code are counted for this receiver.
    const rawToken = guess(key, context, () => exchangeCode(service, key, deviceOf(context), scopes, code));
    // 0 says that nobody has an account with this receiver yet.
    return { token: { rawToken, bindedUid: accountOf(service, key)?.uid ?? 0n } };
  });

  router.rpc(Security.method.resetPassword, async ({ validatedToken, password }) => {
    const account = accountOf(service, validatedReceiver(service, validatedToken, Scope.RESET_PASSWORD));
    if (!account) throw refusal(Code.NotFound, 'USER_NOT_FOUND', 'There is no such account yet');
    // A token outlives a failed attempt, so its uses are counted before the costly hash begins.
    uses.count(validatedToken);
    const hash = await hashPassword(soundPassword(password));
    // The writes wait in the returned function: if the password is refused or the hash fails,
    // nothing has changed and the token still holds.
    return () => {
      database.run('UPDATE account SET password = ? WHERE uid = ?', [hash, account.uid]);
      forgetValidatedToken(service, validatedToken);
      signOutElsewhere(service, account.uid, '', KickOutReason.PASSWORD_RESET);
      return {};
    };
  });

  router.rpc(Security.method.bindMobilePhone, ({ receiver, code, validatedToken }, context) => {
    const uid = callerOf(context);
    const key = receiverKey(receiver);
    const scopes = [Scope.BIND_MOBILE_PHONE];
    // A token from an earlier check is taken first; otherwise the code is exchanged on the spot.
    const proof = validatedToken || guess(key, context, () => exchangeCode(service, key, deviceOf(context), scopes, code));
    // The proof must be for the very number in the request. A proven mailbox fails too, as its key
    // starts with `email `.
    if (validatedReceiver(service, proof, Scope.BIND_MOBILE_PHONE) !== key || !key.startsWith('phone ')) {
      throw refusal(Code.InvalidArgument, 'INVALID_RECEIVER', 'Please check the number');
    }
    if (accountOf(service, key)) throw refusal(Code.AlreadyExists, 'PHONE_IN_USE', 'This number belongs to another account');
    // The token is spent only after every check has passed, and the thanks follow the binding that
    // they are for.
    bindReceiver(service, uid, key);
    forgetValidatedToken(service, proof);
    thankForNumber(service, uid, key);
    return {};
  });
}
