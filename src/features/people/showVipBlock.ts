import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';
import { openVipHome, vipState } from './vip';

let isShown = false;

/** Tells that something needs a higher VIP rank, and leads to where one is got. One such dialog at a time. */
export async function showVipBlockDialog(level: number): Promise<void> {
  if (isShown) return;
  isShown = true;
  const { enabled } = vipState.peek();
  const okay = lookupMessage('ok');
  const wantsMore = await showTwoButtonDialog({
    name: 'vip_block',
    message: lookupMessage('vip_gift_block_dialog_title', { level }),
    confirmLabel: enabled ? lookupMessage('vip_gift_block_dialog_vip_detail') : okay,
    cancelLabel: okay,
    single: !enabled,
  });
  isShown = false;
  if (wantsMore && enabled) openVipHome('min_vip_block_dialog');
}
