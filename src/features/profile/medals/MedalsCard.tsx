/*
 * Shows the first valid medals of a person on a card that leads to their medal page. Nothing is
 * drawn before the request has answered, nor for somebody else without a valid medal. One's own
 * card stays even when empty, and then offers a button that explains medals. Each frame fades in
 * together with its picture.
 */
import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { Profile } from '#proto/profile/profile_pb';
import { useFetched } from '#ui/lists/useFetched';
import { showTwoButtonDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { isActive } from './medals';

/**
 * The row has this many places, filled or not: with 2 medals, the places at index 2 and 3 get no
 * address and show the empty frame.
 */
const SHOWN = 4;

/** The first medals of somebody. Others' cards show only with a medal on them. */
export function MedalsCard({ uid, name }: { uid: bigint; name: string }) {
  // The uid is a dependency, so the card asks again when it is reused for another person.
  const medals = useFetched(() => unaryCall(Profile.method.getUserMedalsV2, { uid }, { silent: true }), [uid]);
  // The defaults stand in while there is no answer, which lets the filter run before the check for
  // null.
  const { list: all = [], count = 0n } = medals ?? {};
  // Expired activity medals are left out of the pictures only. The count is shown as answered, so
  // it can be higher than the number of medals that pass here.
  const list = all.filter(({ decorationInfo: activity }) => !activity || isActive(activity));
  if (!medals || (!list.length && uid !== currentUserId.value)) return null;
  return (
    <div class="relative mt-3 text-white">
      <TapGuard
        class="flex min-h-33.75 w-full flex-col gap-2 rounded-card-small bg-gradient-deep p-3"
        onTap={() => void openPage('personal_medal', { uid, name, from: 'user_home_page' })}
      >
        <span class="flex w-full items-center gap-0.5">
          <span class="flex-1 font-semibold text-sm">{lookupMessage('personal_medal_title')}</span>
          <span class="text-2xs">{lookupMessage('personal_medal_desc', { count: String(count) })}</span>
          <Picture name="assets/home/gift_general_arrows_right_white.webp" class="size-3" />
        </span>
        {list.length ? (
          <span class="flex w-full justify-between">
            {Array.from({ length: SHOWN }, (_, index) => {
              // Beyond the end of the list the empty object takes over, so both fields are
              // undefined and so is the address.
              const { decorationInfo, achievementMedalInfo } = list[index] ?? {};
              const address = decorationInfo?.imgUrl ?? achievementMedalInfo?.medalConfig?.iconUrl;
              return <MedalPlace key={index} address={address} />;
            })}
          </span>
        ) : (
          <span class="w-full pt-4 text-center text-white/70 text-xs">{lookupMessage('medal_empty_tips')}</span>
        )}
      </TapGuard>
      {!list.length && (
        <button
          type="button"
          class="pressable touch-target absolute inset-x-0 bottom-5 mx-auto w-fit text-white/60 text-xs"
          onClick={explain}
        >
          {lookupMessage('medal_empty_button')}
        </button>
      )}
    </div>
  );
}

/** The frame of a medal comes with its picture, not before it. */
function MedalPlace({ address }: { address: string | undefined }) {
  // An empty place has no picture to wait for, so it is visible from the start.
  const isWhole = useSignal(!address);
  return (
    <span class={`relative grid h-19.5 w-17.5 place-items-center transition-opacity ${isWhole.value ? '' : 'opacity-0'}`}>
      <Picture
        name={address ? 'assets/home/personal_medal_item_bg.webp' : 'assets/home/my_home_medal_empty.webp'}
        class="absolute inset-0 size-full"
      />
      {address && (
        <NetworkImageView
          address={address}
          shown={{ width: 56 }}
          fit="contain"
          class="relative size-14"
          onState={(state) => {
            // Everything but loading reveals the frame, so it does not depend on the picture
            // having succeeded.
            isWhole.value = state !== 'loading';
          }}
        />
      )}
    </span>
  );
}

/**
 * The button that runs this lies over the TapGuard as its sibling, not inside it, so the click
 * does not bubble up and open the medal page as well.
 */
const explain = () =>
  void showTwoButtonDialog({
    title: lookupMessage('medal_help_dialog_title'),
    message: lookupMessage('medal_help_dialog_content'),
    single: true,
  });
