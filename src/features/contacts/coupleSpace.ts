import { openWebPage } from '#features/web';

/** Opens what somebody and their partner have reached together. */
export const openCoupleSpace = (uid: bigint, from: string): Promise<unknown> =>
  openWebPage(`/omcCommonality/wapp/cp-system/?cpuid=${uid}&fullScreen=2&from_function=${from}`);
