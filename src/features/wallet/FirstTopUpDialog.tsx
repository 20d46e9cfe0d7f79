/*
 * Lets a person buy one of up to three offered packages and reports how it ended. The chosen tab
 * sets the package whose worth, prizes and price are on view, and the pay button hands that same
 * package to `payFirstTopUpPackage`. The result code then decides whether the dialog closes with
 * true, closes with false or stays open for another attempt. `showFirstTopUp` waits for that
 * answer and returns only once the person is done, after the thanks if it was paid.
 */
import { useState } from 'preact/hooks';
import type { OpenPage } from '#core/pages/stack';
import { lookupMessage } from '#l10n';
import type { Package, PackagePrize } from '#proto/firsttopup/firsttopup_pb';
import { showAppDialog, showLocalizedToast, showRequestError, showToast, showTwoButtonDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { usePress } from '#ui/press/press';
import { payFirstTopUpPackage, type Scene } from './firstTopUp';
import { CANCELLED, NOT_CONFIRMED, PAID } from './payment';

const MOST_TABS = 3;

/** Shows the packages for a first purchase, until one is paid for or the person closes it. */
export async function showFirstTopUp(packages: readonly Package[], scene: Scene): Promise<void> {
  // Packages past the third are dropped, so the tabs and the index chosen among them cover the
  // same short list.
  const isPaid = await showAppDialog<boolean>((dialog) => <FirstTopUp packages={packages.slice(0, MOST_TABS)} dialog={dialog} />, {
    name: `first_top_up_${scene}`,
    label: lookupMessage('present_recharge'),
    dismissible: false,
  });
  // False also stands for a payment that is not confirmed yet; that case has had its own toast, so
  // no success is announced here.
  if (!isPaid) return;
  await showTwoButtonDialog({
    title: lookupMessage('first_top_up_alert_pay_success_title'),
    message: lookupMessage('first_top_up_alert_pay_success_content'),
    single: true,
  });
}

function FirstTopUp({ packages, dialog }: { packages: readonly Package[]; dialog: OpenPage<boolean> }) {
  // The index starts at 0 and is used without a check, so the list must not be empty.
  // `offerFirstTopUp` returns early when no packages came.
  const [chosen, choose] = useState(0);
  const offer = packages[chosen]!;
  const { press, busy } = usePress(async () => {
    // This rejects when the order can't be made, which is before the shop is asked for money. The
    // error is shown, no result is left, and the dialog stays open.
    const result = await payFirstTopUpPackage(offer).catch(showRequestError);
    if (!result || result.code === CANCELLED) return;
    if (result.code === PAID) return dialog.close(true);
    // What remains are failures without a known payment, such as 6 from the shop or -104 when it
    // can't sell. The dialog stays, so the person can try again.
    if (result.code !== NOT_CONFIRMED) return showLocalizedToast('first_top_up_alert_pay_fail_toast');
    // Whoever tried again would pay twice.
    dialog.close(false);
    // The message comes from the result, because it differs from the plain failure text above.
    // `report` goes on telling the service after the dialog has gone.
    showToast(result.msg);
  });
  // Four prizes make two rows of two; five or more go three to a row.
  const isFew = offer.prizes.length < 5;
  return (
    <div class="relative w-[327px] max-w-[calc(100cqw-32px)] rounded-sheet bg-linear-[135deg,#FFC36F_2%,#FFAE1D_6%,#FF384F_29%,#E800FF_89%,#FF5BFF] p-4 pt-6">
      <div class="mb-4 flex items-center gap-1 rounded-full bg-white/20 p-1 me-10">
        {packages.map(({ id, displayPrice }, index) => (
          <button
            key={id}
            type="button"
            aria-pressed={index === chosen}
            class={`min-h-9 flex-1 rounded-full px-1 font-semibold text-xs ${index === chosen ? 'bg-linear-to-b from-[#FFEFC3] to-[#FFA313] text-[#DB0000]' : 'text-white'}`}
            onClick={() => choose(index)}
          >
            {displayPrice}
          </button>
        ))}
      </div>
      <ValueLine value={`${offer.value}`} />
      <ul
        class={`grid content-center gap-2 rounded-card border border-white/50 bg-linear-to-b from-[#FFC3CD] via-white to-[#FFC3CD] p-3 text-deep ${offer.prizes.length > 2 ? 'min-h-60' : 'min-h-33'} ${isFew ? 'grid-cols-2' : 'grid-cols-3'}`}
      >
        {offer.prizes.map((prize) => (
          <Prize key={prize.name} prize={prize} />
        ))}
      </ul>
      <button
        type="button"
        disabled={busy}
        class="pressable mt-4 flex min-h-12 w-full items-center justify-center gap-2 rounded-full bg-linear-to-b from-[#FFEFC3] to-[#FFA313] font-bold text-[#DB0000] text-base"
        onClick={press}
      >
        {offer.displayPrice}
        <s class="font-normal text-xs opacity-50">{offer.displayOrgPrice}</s>
      </button>
      <div class="absolute end-3 top-5 text-white">
        <CompactIconButton label={lookupMessage('close')} class="size-11" onPress={() => dialog.close(false)}>
          <Picture name="assets/common/ic_general_close.webp" class="size-6" />
        </CompactIconButton>
      </div>
    </div>
  );
}

/** The number stands out of its sentence, wherever the language puts it. */
function ValueLine({ value }: { value: string }) {
  const line = lookupMessage('first_top_up_alert_worth_desc', { amount: value });
  // With the value 620 in "Worth 620 coins" the place is 6: the text before it is "Worth ", and
  // the rest starts at 6 + 3 = 9. A sentence that lacks the number gives -1 and is shown whole.
  const place = line.indexOf(value);
  if (place < 0) return <p class="mb-3 text-center text-sm text-white">{line}</p>;
  return (
    <p class="mb-3 text-center text-sm text-white">
      {line.slice(0, place)}
      <b class="mx-0.5 text-[#FFE200] text-base">{value}</b>
      <Picture name="assets/channel/ico_goldcoin.webp" class="mx-0.5 inline-block size-5 align-middle" />
      {line.slice(place + value.length)}
    </p>
  );
}

/**
 * The count is set left to right, so that × stays in front of the number in right-to-left
 * languages too.
 */
const Prize = ({ prize: { name, num, img } }: { prize: PackagePrize }) => (
  <li class="grid justify-items-center gap-1 text-center text-xs">
    <NetworkImageView address={img} class="size-11" />
    <span class="line-clamp-1">{name}</span>
    <b dir="ltr">×{num}</b>
  </li>
);
