import { signal } from '@preact/signals';
import { openPage } from '#core/pages';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { openWebPage } from '#features/web';
import { InAppNotificationSchema } from '#proto/offline_push/offline_push_pb';
import { GetOnlineCustomerServiceInfoReqInfo as Info, Profile } from '#proto/profile/profile_pb';

/** Customer service has answered, and the person hasn't looked yet. */
export const isHelpAnswerNew = signal(false);

/** The service knows what the person has read, on whatever device. */
async function lookForAnswer(): Promise<void> {
  const { entrance } = await unaryCall(Profile.method.getOnlineCustomerServiceInfo, { info: Info.INFO_LATEST_TALK }, { silent: true });
  isHelpAnswerNew.value = entrance.case === 'latestTalk' && entrance.value.talkTime > 0n;
}

/** Where the person can write to customer service; empty when nobody is there. */
export async function customerServiceAddress(): Promise<string> {
  const { entrance } = await unaryCall(Profile.method.getOnlineCustomerServiceInfo, { info: Info.INFO_CLIENT }, { silent: true });
  return entrance.case === 'client' ? entrance.value.url : '';
}

export async function openCustomerService(address: string): Promise<void> {
  isHelpAnswerNew.value = false;
  await openWebPage(`${address}&fullScreen=0`);
  await lookForAnswer(); // what came while the page was open has been read, or the page never came
}

/** Leads to customer service, or to the form for feedback while nobody is there. */
export async function askForHelp(): Promise<void> {
  const address = await customerServiceAddress().catch(() => '');
  await (address ? openCustomerService(address) : openPage('mySettingFeedback'));
}

/** Follows whether an answer waits. */
export function keepHelpAnswers(session: Scope): void {
  const refresh = whenHeard(lookForAnswer, session);
  subscribePush(InAppNotificationSchema, ({ actionUrl }) => actionUrl === 'ombrel://mySettingHelpAndFeedback' && refresh(), session);
  session.own(() => {
    isHelpAnswerNew.value = false;
  });
}
