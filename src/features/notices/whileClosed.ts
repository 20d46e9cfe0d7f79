import { subscribeEvent } from '#core/events';
import { logWarn } from '#core/log';
import { whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { signingOut } from '#core/session';
import { currentLanguage } from '#l10n';
import { dropNotices, forgetNewsAddress, hearsWhileClosed, newsAddress, onNoticesDecided } from '#platform/systemNotice';
import {
  ReportOfflinePushTokenReqOp as Operation,
  Push,
  ReportOfflinePushTokenReqSource as Source,
} from '#proto/offline_push/offline_push_pb';

/** Lets the service know where this device hears of news while the app is closed. It forgets that when the person signs out. */
export async function reportDevice(): Promise<void> {
  if (!hearsWhileClosed()) return;
  const report = Push.method.reportOfflinePushToken;
  const { key } = await unaryCall(report, {}, { silent: true });
  const token = await newsAddress(key);
  await unaryCall(report, { op: Operation.REGISTER, source: Source.SOURCE_PUSHD, token }, { silent: true });
}

/** What the service writes to somebody comes in the language that they have chosen last. */
function keepLanguageKnown(session: Scope): void {
  let known = currentLanguage.peek();
  watch(session, () => {
    const language = currentLanguage.value;
    if (language === known) return;
    known = language;
    unaryCall(Push.method.reportOfflinePushToken, { op: Operation.UPDATE_LANGUAGE, language }, { silent: true }).catch((error) =>
      logWarn('notices', 'they come in the language of before', error),
    );
  });
}

/** Keeps the service's knowledge of this device up to date: addresses change, and notices may be allowed later. */
export function keepDeviceKnown(session: Scope): void {
  keepLanguageKnown(session);
  const report = whenHeard(reportDevice, session);
  void onNoticesDecided((isAllowed) => void (isAllowed && report()), session.signal);
  // Without a network the service would go on writing to who has left.
  subscribeEvent(signingOut, (waitFor) => waitFor(forgetNewsAddress()), session);
  session.own(() => dropNotices()); // they are not for who comes next
}
