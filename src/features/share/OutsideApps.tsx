import { configurationOf } from '#core/appConfiguration';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { openOutside } from '#platform/openOutside';
import { choosePhoneNumbers, hasPhoneContacts } from '#platform/phoneContacts';
import { type Shared, shareOutside } from '#platform/share';
import { ConfigType, ShareMode } from '#proto/app/configuration_pb';
import { useFetched } from '#ui/lists/useFetched';
import { showLocalizedToast } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { cardOf, noteCalled, type OutsideContent, outsideShare } from './content';
import { thankOnReturn } from './thankOnReturn';

interface OutsideApp {
  /** The service may leave it out. */
  mode?: ShareMode;
  label: PlainMessageKey;
  icon: PictureName;
  /** It opens beside this one, and doesn't tell what became of it. */
  isElsewhere?: boolean;
  /** True when it may have arrived. */
  send(shared: Shared): boolean | Promise<boolean>;
}

const apps: readonly OutsideApp[] = [
  {
    mode: ShareMode.SHARE_MODE_FACEBOOK,
    label: 'invite_facebook',
    icon: 'assets/share/ic_fb@3x.webp',
    isElsewhere: true,
    send: ({ text, url }) => openOutside(`https://www.facebook.com/sharer/sharer.php?${new URLSearchParams({ u: url, quote: text })}`),
  },
  {
    mode: ShareMode.SHARE_MODE_TWITTER,
    label: 'tab_third_party_share_twitter',
    icon: 'assets/share/ic_twitter@3x.webp',
    isElsewhere: true,
    send: ({ text, url }) => openOutside(`https://twitter.com/intent/tweet?${new URLSearchParams({ text, url })}`),
  },
  {
    mode: ShareMode.SHARE_MODE_WHATSAPP,
    label: 'invite_whatsapp',
    icon: 'assets/share/ic_whatsapp@3x.webp',
    isElsewhere: true,
    send: ({ text, url }) => openOutside(`https://wa.me/?${new URLSearchParams({ text: `${text}\n${url}` })}`),
  },
  {
    mode: ShareMode.SHARE_MODE_LINK,
    label: 'invite_link',
    icon: 'assets/share/ic_link@3x.webp',
    send: ({ text, url }) => copyToClipboard(`${text}\n${url}`),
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

/** Phones let a page ask for some of their contacts, and write to them. */
export async function writeToPhones({ text, url }: Shared): Promise<boolean> {
  const numbers = await choosePhoneNumbers();
  return numbers.length > 0 && openOutside(`sms:${numbers.join()}?body=${encodeURIComponent(`${text}\n${url}`)}`);
}
const phone: OutsideApp = {
  label: 'tab_third_party_share_phone_contacts',
  icon: 'assets/share/ic_other_phone.webp',
  isElsewhere: true,
  send: writeToPhones,
};

/** Hands a link and some words to another app. */
export function OutsideApps({ content, onShared }: { content: OutsideContent; onShared?: () => void }) {
  // Browsers open another app only right after a tap: all that goes there is at hand by then.
  const ready = useFetched(() => outsideShare(content));
  const card = useFetched(() => cardOf(content));
  const share = async ({ send, isElsewhere }: OutsideApp) => {
    if (!(await send({ ...(ready ?? (await outsideShare(content))), ...(card && { picture: card }) }))) return;
    if (content.kind === 'room') void noteCalled(content).catch(() => {});
    if (isElsewhere) thankOnReturn(content.kind === 'invitation' ? 'share_success_toast_invite' : 'share_success_toast_share');
    onShared?.();
  };
  // An invitation to the app has a section of its own for them.
  const offered = useFetched(() => configurationOf(ConfigType.SHARE))?.shareConfig?.shareModeList;
  const isOffered = ({ mode }: OutsideApp) => !mode || !offered || offered.includes(mode);
  const shown = (hasPhoneContacts() && content.kind !== 'invitation' ? [phone, ...apps] : apps).filter(isOffered);
  return (
    <div class="scrollbar-none fading-end grid shrink-0 auto-cols-[minmax(max-content,1fr)] grid-flow-col overflow-x-auto px-2 pt-3 pb-4">
      {shown.map((app) => (
        // A second tap would hand it over twice.
        <TapGuard key={app.label} class="flex flex-col items-center gap-1.5 px-1 text-xs" onTap={() => share(app)}>
          <Picture name={app.icon} class="size-11" />
          {lookupMessage(app.label)}
        </TapGuard>
      ))}
    </div>
  );
}
