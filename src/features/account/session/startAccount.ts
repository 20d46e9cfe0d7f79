import { logInfo } from '#core/log';
import { currentPageName } from '#core/pages';
import { subscribePush } from '#core/push';
import { provideHeader } from '#core/rpc/headers';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { ownSettings } from '#core/store/userSettings';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { KickOutReason, PushMessageSchema } from '#proto/auth/auth_pb';
import { Gender } from '#proto/core/enums_pb';
import { leaveInPeaceWhile } from '#ui/overlay/occupied';
import { beGentleUntil } from '#ui/overlay/pace';
import { isNewUser, logout, refreshLogin } from './login';
import { myUserInfo, startMyProfile } from './myProfile';
import { userRegion } from './region';

const reasons: { readonly [Reason in KickOutReason]?: PlainMessageKey } = {
  [KickOutReason.SIGNIN_ELSEWHERE]: 'login_taken_over',
  [KickOutReason.PASSWORD_RESET]: 'login_password_changed',
};

/** The service ends this sign-in: another device took over, the password was changed, or the account is banned. */
function followKickOut(scope: Scope): void {
  subscribePush(
    PushMessageSchema,
    ({ event }) => {
      if (event.case !== 'kickOut') return;
      logInfo('login', `kicked out: ${KickOutReason[event.value.reason]}`);
      // Asking for a new token brings the reason of a ban with the refusal.
      if (event.value.reason === KickOutReason.ACCOUNT_BANNED) void refreshLogin();
      else
        void logout({
          expired: true,
          expiredReason:
            formatIgnoringPound(event.value.description) || lookupMessage(reasons[event.value.reason] ?? 'login_expired_alert_title'),
        });
    },
    scope,
  );
}

const FIRST_EVENING = 'first_evening_since';
const EVENING_MS = 12 * 3_600_000;

/** The pages between signing up and home */
const firstSteps = /^(login\/|gameORCGuide$|registerPlaymateInformation$)/;

/** Who has just signed up has enough to discover, however often they open the app that day. */
function keepFirstEvening(scope: Scope): void {
  leaveInPeaceWhile(() => isNewUser.peek() && firstSteps.test(currentPageName.peek()), scope);
  watch(scope, () => {
    if (!currentUserId.value || !isNewUser.value) return beGentleUntil(0);
    const since = ownSettings().get(FIRST_EVENING, Date.now());
    ownSettings().set(FIRST_EVENING, since);
    beGentleUntil(since + EVENING_MS);
  });
}

/** From here on the app looks after whoever is signed in. */
export function startAccount(scope: Scope): void {
  provideHeader('x-kesa-client-country', () => userRegion.value.countryCode);
  provideHeader('x-kesa-client-region', () => userRegion.value.region);
  provideHeader('x-ruvo-user-gender', () => Gender[myUserInfo.value?.gender ?? Gender.GENDER_UNDEFINED]);
  keepFirstEvening(scope);
  startMyProfile(scope);
  followKickOut(scope);
}
