import { openWebPage } from '#features/web';

/** Opens what the person and somebody else get the closer they are. */
export const openCloseness = (uid: bigint): Promise<unknown> =>
  openWebPage(`/omcCommonality/package/intimacy-relation/?fullScreen=2&friendid=${uid}`);
