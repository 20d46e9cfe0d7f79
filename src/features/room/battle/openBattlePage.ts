import { openPages } from '#core/pages';
import { openWebPage } from '#features/web';
import { showRequestError } from '#ui/overlay';

const PAGE = '/omcCommonality/channel-pk/';

/** How PK between rooms goes, how this room has done, and the way to any opponent. */
export const openBattlePage = () => openWebPage(PAGE, { halfScreen: true }).catch(showRequestError);

/** A PK begins: nothing about PKs lies over it. */
export const closeBattlePage = () =>
  openPages
    .peek()
    .find(({ parameters }) => String(parameters.url).includes(PAGE))
    ?.close();
