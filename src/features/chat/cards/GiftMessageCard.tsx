import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { CardProps } from './card';

/** A gift from one to the other. */
export const GiftMessageCard = ({ value, mine }: CardProps<'imGiftMessage'>) => (
  <div class="w-64.75 max-w-full rounded-chip bg-linear-to-r from-[#D7DBFC] to-[#E1F2FE] p-3 text-deep">
    <div class="flex items-center gap-2 border-deep/5 border-b pb-2">
      <NetworkImageView address={value.imageUri} class="size-12 shrink-0" />
      <div class="min-w-0 flex-1">
        <p class="flex gap-1">
          <span class="truncate font-semibold text-sm">{formatIgnoringPound(value.giftName)}</span>
          <b dir="ltr" class="text-base text-gold leading-5">
            x{value.amount}
          </b>
        </p>
        <p class="flex items-center gap-1 font-semibold text-2xs text-gold">
          <NetworkImageView address={value.valueIcon} class="size-3.5" />
          {value.valueCount}
        </p>
      </div>
    </div>
    <p class="pt-2 text-2xs text-deep/70">{lookupMessage(mine ? 'my_im_gift_msg_desc' : 'other_people_im_gift_msg_desc')}</p>
  </div>
);
