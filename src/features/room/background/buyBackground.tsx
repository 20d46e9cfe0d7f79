/*
 * Sells days for a picture behind the room, either a new one from the person's device or one that
 * is there already. Both ways meet in one sheet, where Wanted tells them apart: with a background
 * it renews, otherwise it buys. Paying goes from the check of the coins through the shared
 * backgrounds object, which sends the request and loads the lists again, to a toast and the
 * closing of the sheet.
 */
import { useComputed, useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { canPay, refreshCoinsQuietly } from '#features/wallet/balances';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import type { ChannelBackground } from '#proto/topic_channel/background_pb';
import { pickMedia } from '#ui/media/pickMedia';
import { runWithLoading, showActionSheet, showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { Backgrounds, Offer } from './backgrounds';

/** Lets the person take or choose a picture, and offers to put it behind the room for some days. */
export function addOwnBackground(backgrounds: Backgrounds): void {
  // Makes the action for one entry of the menu; the picker opens only when that entry is chosen.
  // If nothing comes back from it, the empty list leaves picture undefined and no sheet opens.
  const add = (camera: boolean) => async () => {
    const [picture] = (await pickMedia({ max: 1, camera })) ?? [];
    if (picture) await showOffers(backgrounds, { picture });
  };
  void showActionSheet(
    [
      { label: lookupMessage('cartoon_avatar_set_avatar_take_photo_button'), action: add(true) },
      { label: lookupMessage('cartoon_avatar_set_avatar_album_button'), action: add(false) },
    ],
    { label: 'channel_bg_custom_add' },
  );
}

/** Offers to keep a picture for longer. */
export const renewBackground = (backgrounds: Backgrounds, background: ChannelBackground) => showOffers(backgrounds, { background });

/** A new picture, or one that is there already */
type Wanted = { picture: File; background?: undefined } | { background: ChannelBackground; picture?: undefined };

/**
 * The title follows the same test as the payment, whether there is a background, so the two can't
 * disagree.
 */
const showOffers = (backgrounds: Backgrounds, wanted: Wanted): Promise<void> =>
  showSheet((sheet) => <Offers backgrounds={backgrounds} wanted={wanted} onDone={() => sheet.close()} />, {
    name: 'custom_background',
    title: lookupMessage(wanted.background ? 'channel_bg_custom_renew_title' : 'channel_bg_custom_add'),
    inRoom: true,
  });

function Offers({ backgrounds, wanted, onDone }: { backgrounds: Backgrounds; wanted: Wanted; onDone: () => void }) {
  const { background } = wanted;
  // Stays undefined for a renewal, where the address comes from the background instead.
  const picture = useSignal(wanted.picture);
  // Computed, so that an object URL is made once for a picture and not at each drawing.
  const address = useComputed(() => (picture.value ? URL.createObjectURL(picture.value) : (background?.imgUrl ?? '')));
  const chosen = useSignal(0);
  const offers = background ? backgrounds.toRenew() : backgrounds.toBuy();
  // An index and not a number of days: with offers of 7 and 30 days, pressing the second sets
  // chosen to 1, and offers[1] gives both the price on the button and what is paid. With no offers
  // it is undefined, the button is disabled and shows 0.
  const offer = offers[chosen.value];
  useEffect(() => {
    // Held in a constant because at cleanup address.value is already the new address. Cleanup runs
    // when the picture is replaced and when the sheet goes, and frees the old file's URL; for the
    // web address of a renewal, revoking does nothing.
    const shown = address.value;
    return () => URL.revokeObjectURL(shown);
  }, [address.value]);
  useEffect(() => void refreshCoinsQuietly(), []);

  async function reselect() {
    // Leaving the picker without a choice keeps the picture that was there; the chosen offer stays
    // in either case.
    const [other] = (await pickMedia({ max: 1 })) ?? [];
    if (other) picture.value = other;
  }
  async function pay({ days, price }: Offer) {
    // Asked before anything is sent, so too few coins cost no upload. The sheet isn't closed here,
    // and the picture and the offer are still chosen after a visit to the wallet.
    if (!(await canPay(Number(price)))) return openWallet({ from: 'channel_background', half: true });
    try {
      // The picture is there whenever the background isn't: Wanted demands one of the two, and
      // reselect only ever puts in another file.
      await runWithLoading(() =>
        background ? backgrounds.renew(background, { days, price }) : backgrounds.buy(picture.peek()!, { days, price }),
      );
      showLocalizedToast(background ? 'channel_bg_custom_renew_success_toast' : 'channel_bg_custom_unlock_success_toast');
      onDone();
    } catch (error) {
      // The sheet stays open for another try. If the answer to a purchase was lost, buy recognises
      // the same file by its name, size and date and pays for the picture already sent, without a
      // second upload.
      showRequestError(error);
    }
  }

  return (
    <div class="flex flex-col gap-4 px-4 pb-6">
      <button
        type="button"
        class="pressable relative mx-auto h-44 w-25 overflow-hidden rounded-card-small"
        onClick={() => void openPage('mySettingCustomBackgroundPreview', { url: address.peek() })}
      >
        <img src={address.value} alt="" class="size-full object-cover" />
        <span class="absolute inset-x-0 bottom-0 flex items-center justify-center gap-1 bg-black/40 py-1 text-2xs text-white">
          <Picture name="assets/channel/channel_custom_bg_eye_ic.webp" class="size-3.5" />
          {lookupMessage('channel_bg_custom_preview')}
        </span>
      </button>
      <div role="radiogroup" aria-label={lookupMessage('channel_bg_custom_title')} class="grid grid-cols-3 gap-2">
        {offers.map(({ days }, place) => (
          // biome-ignore lint/a11y/useSemanticElements: a card with a mark of its own
          <button
            key={String(days)}
            type="button"
            role="radio"
            aria-checked={place === chosen.value}
            class={`pressable flex h-11 items-center justify-center gap-1.5 rounded-card-small bg-white/5 text-xs ${place === chosen.value ? 'font-bold' : ''}`}
            onClick={() => {
              chosen.value = place;
            }}
          >
            <Picture
              name={
                place === chosen.value ? 'assets/channel/channel_custom_bg_select.webp' : 'assets/channel/channel_custom_bg_unselect.webp'
              }
              class="size-4"
            />
            {lookupMessage('channel_bg_custom_time_day', { day: String(days) })}
          </button>
        ))}
      </div>
      <div class="flex gap-3">
        <CapsuleButton look="outline" onPress={background ? onDone : reselect}>
          {lookupMessage(background ? 'cancel' : 'channel_bg_custom_reselect')}
        </CapsuleButton>
        <CapsuleButton
          wide
          class="flex-1"
          disabled={!offer}
          icon={<Picture name="assets/channel/channel_custom_bg_coin.webp" class="size-5" />}
          onPress={() => offer && pay(offer)}
        >
          {String(offer?.price ?? 0)}
        </CapsuleButton>
      </div>
      {!background && (
        <p class="flex flex-col gap-1 text-2xs text-ink-quiet">
          {(['channel_bg_custom_rule_1', 'channel_bg_custom_rule_2', 'channel_bg_custom_rule_3'] as const).map((rule) => (
            <span key={rule}>{lookupMessage(rule)}</span>
          ))}
        </p>
      )}
    </div>
  );
}
