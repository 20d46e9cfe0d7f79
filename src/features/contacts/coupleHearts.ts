import { signal } from '@preact/signals';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { Couple } from '#proto/kesto/relation/relation_pb';
import type { BenefitsReward } from '#proto/messenger/couple_pb';

const resources = signal<Readonly<Record<string, string>>>({});
let isAsked = false;

/** The moving heart that two partners have earned, once it is known. */
export function heartOfCouple(reward: BenefitsReward | undefined): string {
  if (!isAsked && reward?.heartReward) {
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
  return resources.value[String(reward?.heartReward?.id ?? 0n)] ?? '';
}
