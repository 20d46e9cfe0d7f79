/*
 * Decides at once whether a sticker may be sent, and leaves the explanation to a dialog that
 * nobody waits for. A lock goes before the VIP level: a sticker closed by both shows just the
 * dialog of its lock.
 */
import { pushRouteLink } from '#core/pages';
import { showVipBlockDialog } from '#features/people/showVipBlock';
import { vipLevelBlocks } from '#features/people/vip';
import { lookupMessage } from '#l10n';
import type { Sticker, StickerLockInfo } from '#proto/emoji/emoji_pb';
import { MarkupView } from '#ui/markup/MarkupView';
import { showTwoButtonDialog } from '#ui/overlay';

/** Whether a sticker is open to this person; if not, they are told what opens it. */
export function mayUseSticker({ lockInfo, minVipLv }: Pick<Sticker, 'minVipLv'> & Partial<Pick<Sticker, 'lockInfo'>>): boolean {
  const isLocked = lockInfo?.locked;
  const isAboveLevel = vipLevelBlocks(minVipLv);
  if (isLocked) void showLock(lockInfo);
  else if (isAboveLevel) void showVipBlockDialog(minVipLv);
  return !isLocked && !isAboveLevel;
}

async function showLock({ notify, jumpUrl, btnActionText, btnOkText }: StickerLockInfo) {
  const message = <MarkupView html={notify} />;
  const understood = btnOkText || lookupMessage('ok');
  // With nowhere to lead, one button is enough and its answer doesn't matter. Otherwise the same
  // label moves to the cancel button, and only confirming follows `jumpUrl`.
  if (!jumpUrl) return void (await showTwoButtonDialog({ message, confirmLabel: understood, single: true }));
  const confirmLabel = btnActionText || lookupMessage('vip_gift_block_dialog_vip_detail');
  if (await showTwoButtonDialog({ message, confirmLabel, cancelLabel: understood })) void pushRouteLink(jumpUrl);
}
