import { openPage } from '#core/pages';
import { serviceUrl } from '#core/rpc/serviceUrl';

/** Tells what levels are for, and what the signed-in person lacks for their next one. */
export const openLevels = (kind: 'level' | 'charm'): void =>
  void openPage('webview', { url: serviceUrl(`/omcCommonality/levels/?kind=${kind}`) }, { transition: 'fadeIn' });
