/*
 * Queues a dialog through showInTurn, under a key and with inAll set to 1, and opens the ranking
 * page if the person agrees. The callback waits for the answer, but not for the page to open.
 */
import { openWebPage } from '#features/web';
import { lookupMessage } from '#l10n';
import { showInTurn, showTwoButtonDialog } from '#ui/overlay';

/** Once, after somebody's strength has become known: leads to where it is of use. */
export const offerTasksForPlayers = (): Promise<unknown> =>
  showInTurn(
    async () => {
      const isWanted = await showTwoButtonDialog({
        title: lookupMessage('guide_to_web_mlbb_dialog_title'),
        message: lookupMessage('guide_to_web_mlbb_dialog_desc'),
        cancelLabel: lookupMessage('cancel'),
        confirmLabel: lookupMessage('guide_to_web_mlbb_dialog_btn_ok'),
      });
      // A falsy answer opens nothing.
      if (isWanted) void openWebPage('/omcCommonality/wapp/ac-mlbb-rank/?fullScreen=0&source=guide_entry_mlbb');
    },
    { key: 'guide_to_web_mlbb_flag', inAll: 1 },
  );
