import { useEffect, useRef } from 'preact/hooks';
import { createNewMark } from '#core/store/newMark';
import { maySell } from '#features/people/maySell';
import { openVipHome } from '#features/people/vip';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { useLongPress } from '#ui/press/longPress';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';

const hintMark = createNewMark('showVipGiftBannerHint');
/** Above the faces of those who can get a gift */
const DISTANCE = 54;
const openVip = () => openVipHome('gift_tab_vip');

/** The way to what VIP brings, beside the kinds of gifts. Once, and when it is held, it says that there is something new. */
export function VipEntry() {
  const button = useRef<HTMLButtonElement>(null);
  const showHint = (duration?: number) =>
    button.current && showAnchoredPopup(button.current, <Hint />, { distance: DISTANCE, duration, class: 'bg-gold text-on-accent' });
  const press = useLongPress(() => void showHint(), openVip);
  useEffect(() => {
    if (!hintMark.isDue() || !maySell()) return undefined;
    let close: (() => void) | null = null;
    const timer = setTimeout(() => {
      hintMark.clear();
      close = showHint(8000);
    }, 500);
    return () => {
      clearTimeout(timer);
      close?.(); // the panel may close before it
    };
  }, []);
  return (
    <button
      ref={button}
      type="button"
      aria-label="VIP"
      class="pressable touch-target flex h-6 shrink-0 items-center gap-1 rounded-s-full border border-[#FFCF8A] border-e-0 bg-[#662F13] ps-3 pe-2"
      {...press}
    >
      <Picture name="assets/vip/vip_gift_banner_btn_clown.png" class="h-3.5 w-4.5" />
      <Picture name="assets/vip/vip_gift_banner_btn_icon.png" class="h-3 w-6" />
    </button>
  );
}

const Hint = () => (
  <button type="button" class="flex items-center gap-2 px-1 text-xs" onClick={openVip}>
    {lookupMessage('vip_gift_hint_desc')}
    <span class="rounded-full bg-white px-2 font-bold">{lookupMessage('vip_gift_hint_btn_go')}</span>
  </button>
);
