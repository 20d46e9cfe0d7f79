import { signal } from '@preact/signals';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { Couple } from '#proto/kesto/relation/relation_pb';
import type { BenefitsReward } from '#proto/messenger/couple_pb';

const resources = signal<Readonly<Record<string, string>>>({});
let isAsked = false;

/** What a reward looks like, once it is known. */
function pictureOf(reward: { id: bigint } | undefined): string {
  if (!isAsked && reward) {
    isAsked = true;
    unaryCall(Couple.method.getCoupleConfig, {}, { silent: true }).then(
      ({ resourceMap }) => {
        resources.value = resourceMap;
      },
      (error) => {
        isAsked = false;
        logInfo('CpConfigManager', `the hearts are not known: ${error}`);
      },
    );
  }
  return resources.value[String(reward?.id ?? 0n)] ?? '';
}

/** The moving heart that two partners have earned. */
export const heartOfCouple = (reward: BenefitsReward | undefined): string => pictureOf(reward?.heartReward);
/** What stands around both faces. */
export const ringOfCouple = (reward: BenefitsReward | undefined): string => pictureOf(reward?.micReward);
