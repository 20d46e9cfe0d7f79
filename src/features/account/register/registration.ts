import { logInfo } from '#core/log';
import { currentUserId } from '#core/session';
import { openSettings } from '#core/store/settings';

const DAY_SECONDS = 86_400;
const marks = openSettings('register_info_record/');
const nowSeconds = () => Math.floor(Date.now() / 1000);

let registeredNow = 0n;

/** Whether the account was made since the app was opened: who comes back later isn't led through all steps again. */
export const hasJustRegistered = (): boolean => registeredNow === currentUserId.value;

/** From now until `finishRegistration`, or for a day, a new person is asked at each start what they play. */
export function markRegistration(): void {
  const uid = currentUserId.value;
  logInfo('register', `mark for ${uid}`);
  marks.set(`register_info_${uid}`, nowSeconds());
  registeredNow = uid;
}

let askedFor = 0n;

/** Whether to ask now: once for each start of the app. */
export function shouldAskWhatTheyPlay(): boolean {
  const uid = currentUserId.value;
  if (askedFor === uid) return false;
  askedFor = uid;
  return nowSeconds() - marks.get(`register_info_${uid}`, Number.NEGATIVE_INFINITY) < DAY_SECONDS;
}

export function finishRegistration(): void {
  const uid = currentUserId.value;
  logInfo('register', `delete for ${uid}`);
  marks.remove(`register_info_${uid}`);
}
