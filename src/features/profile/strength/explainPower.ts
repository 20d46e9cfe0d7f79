import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';

/** Says what the number stands for. */
export const explainPower = () =>
  showTwoButtonDialog({
    title: lookupMessage('mlbb_power_tip_dialog_title'),
    message: lookupMessage('mlbb_power_tip_dialog_content'),
    single: true,
  });
