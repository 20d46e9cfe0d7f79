import { lookupMessage, type PlainMessageKey } from '#l10n';
import { openOutside } from '#platform/openOutside';
import { type Shared, shareOutside } from '#platform/share';
import { copyToClipboard } from '#ui/copyToClipboard';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { type OutsideContent, outsideShare } from './content';

interface OutsideApp {
  label: PlainMessageKey;
  icon: PictureName;
  /** True when it may have arrived. */
  send(shared: Shared): boolean | Promise<boolean>;
}

const apps: readonly OutsideApp[] = [
  {
    label: 'invite_facebook',
    icon: 'assets/share/ic_fb@3x.webp',
    send: ({ text, url }) => openOutside(`https://www.facebook.com/sharer/sharer.php?${new URLSearchParams({ u: url, quote: text })}`),
  },
  {
    label: 'invite_whatsapp',
    icon: 'assets/share/ic_whatsapp@3x.webp',
    send: ({ text, url }) => openOutside(`https://wa.me/?${new URLSearchParams({ text: `${text}\n${url}` })}`),
  },
  {
    label: 'invite_link',
    icon: 'assets/share/ic_link@3x.webp',
    async send({ text, url }) {
      await copyToClipboard(`${text}\n${url}`);
      return true;
    },
  },
  {
    label: 'more',
    icon: 'assets/share/ic_more@3x.webp',
    async send(shared) {
      const result = await shareOutside(shared);
      if (result === 'copied') showLocalizedToast('share_group_copy_url_success_toast');
      return result !== 'cancelled';
    },
  },
];

/** Hands a link and some words to another app. */
export function OutsideApps({ content, onShared }: { content: OutsideContent; onShared?: () => void }) {
  const share = async ({ send }: OutsideApp) => {
    try {
      if (await send(await outsideShare(content))) onShared?.();
    } catch (error) {
      showRequestError(error);
    }
  };
  return (
    <div class="grid shrink-0 grid-cols-4 px-2 pt-3 pb-4">
      {apps.map((app) => (
        <button key={app.label} type="button" class="pressable flex flex-col items-center gap-1.5 text-xs" onClick={() => void share(app)}>
          <Picture name={app.icon} class="size-11" />
          {lookupMessage(app.label)}
        </button>
      ))}
    </div>
  );
}
