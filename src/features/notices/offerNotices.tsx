import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import { lookupMessage } from '#l10n';
import { askPermission } from '#platform/permissions';
import { mayAskForNotices } from '#platform/systemNotice';
import { showInTurn, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

/** What the person would hear of, for where they are when it is offered */
const news = {
  discover: 'guide_open_notify_dialog_discover_desc_4',
  chat: 'guide_open_notify_dialog_chat_desc_4',
  follow: 'guide_open_notify_dialog_follow_desc_4',
} as const;

/** The line over the list of chats offers the same. */
export const overChats: HowOften = { key: 'NotificationBannerHiveKey', nights: 3 };
const onceADay = { key: 'guide_open_notify_display_date', nights: 1 };

/** Offers to tell of news while the person looks elsewhere: once for each reason, and once a day at most. Says whether it does. */
export function offerNotices(reason: keyof typeof news, when = () => true): boolean {
  const once = { key: `guide_open_notify_display_${reason}`, inAll: 1 };
  if (!mayAskForNotices() || !isDue(once) || !isDue(onceADay) || (reason === 'chat' && isDue(overChats))) return false;
  const texts = ['guide_open_notify_dialog_desc_1', 'guide_open_notify_dialog_desc_2', 'guide_open_notify_dialog_desc_3'] as const;
  async function offer() {
    noteShown(once);
    const isWanted = await showTwoButtonDialog({
      title: lookupMessage('guide_open_notify_dialog_title'),
      message: (
        <span class="flex flex-col items-center gap-4">
          <Picture
            name={reason === 'discover' ? 'assets/noti/ico_discover_push.webp' : 'assets/noti/ico_permissions_push.webp'}
            class="h-auto w-full rounded-card"
          />
          <span>{[...texts.map((key) => lookupMessage(key)), lookupMessage(news[reason])].join(' ')}</span>
        </span>
      ),
      confirmLabel: lookupMessage('guide_open_notify_dialog_turn_on'),
      cancelLabel: lookupMessage('close'),
      name: 'guideOpenNotifyDialog',
    });
    if (isWanted) await askPermission('notifications');
  }
  void showInTurn(offer, { ...onceADay, when });
  return true;
}
