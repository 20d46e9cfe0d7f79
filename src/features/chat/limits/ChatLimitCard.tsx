/*
 * Shows a card over a conversation with a stranger who is limited, offering a strip of playmates
 * and a gift. Whether the card is visible is held by the ChatLimit it is given: closing and giving
 * both go through its hideCard and showCard. The wording follows the gender of the other person's
 * contact.
 */
import { openPage } from '#core/pages';
import { PlaymateStrip } from '#features/companions/PlaymateStrip';
import { contactOf } from '#features/contacts';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { ChatLimit } from './chatLimit';
import { LimitPanel } from './LimitPanel';

/**
 * uid is the other person, who receives the gift, not the one who sees the card.
 */
interface ChatLimitCardProps {
  uid: bigint;
  limit: ChatLimit;
}

/** Somebody has no time for more messages from a stranger: a gift or an order gets their attention. */
export default function ChatLimitCard({ uid, limit }: ChatLimitCardProps) {
  // A contact that isn't loaded, or whose gender is anything but female, gets the male wording.
  // Since the signal is read while rendering, the text follows once the contact is known.
  const gender = contactOf(uid).value?.gender === Gender.FEMALE ? 'female' : 'male';
  const title = lookupMessage('im_chatting_limit_title', { gender });
  // The card is hidden before the gift page opens and shown again when openPage has resolved,
  // whatever came of it; nothing here looks at whether a gift was sent. The uid is a bigint and
  // goes to the page as text.
  async function give() {
    limit.hideCard();
    await openPage('chat/present', { present: String(uid) });
    limit.showCard();
  }
  // Tapping beside the card and the close button do the same. hideCard is handed over as a bare
  // function, so it must work without its object as "this", and it has to ignore the click event
  // that LimitPanel's button passes to it.
  return (
    <LimitPanel label={title} onTapBeside={limit.hideCard} class="bg-linear-to-b from-[#FFE2F7] to-[#FFEFE7]">
      <div class="absolute end-2.5 top-2.5">
        <CompactIconButton label={lookupMessage('cancel')} class="size-11" onPress={limit.hideCard}>
          <Picture name="assets/channel/general_close.webp" class="size-6" />
        </CompactIconButton>
      </div>
      <h2 class="px-10 pt-13 text-center font-bold text-xl">{title}</h2>
      <p class="pt-3 pb-4 text-center text-sm">{lookupMessage('im_chatting_limit_content', { gender })}</p>
      <PlaymateStrip title={lookupMessage('im_chatting_limit_ladder_sub_title')} class="mb-3 rounded-card bg-surface pt-4 pb-2" />
      <div class="rounded-card bg-surface px-3 py-4">
        <h3 class="pb-3 font-bold text-sm">{lookupMessage('im_chatting_limit_gift_sub_title')}</h3>
        <button type="button" class="pressable block w-full" onClick={() => void give()}>
          <Picture name="assets/im/ico_gift_en.webp" class="h-auto w-full" />
          <span class="mt-4 flex min-h-12 items-center justify-center gap-2 rounded-card bg-linear-to-r from-[#D6FFCC] to-[#37D4FF] font-semibold text-base">
            <Picture name="assets/channel/gift.webp" class="size-6" />
            {lookupMessage('send')}
          </span>
        </button>
      </div>
    </LimitPanel>
  );
}
