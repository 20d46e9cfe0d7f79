import { openWebPage } from '#features/web';
import { showRequestError } from '#ui/overlay';

/** How PK between rooms goes, how this room has done, and the way to any opponent. */
export const openBattlePage = () => openWebPage('/omcCommonality/channel-pk/', { halfScreen: true }).catch(showRequestError);
