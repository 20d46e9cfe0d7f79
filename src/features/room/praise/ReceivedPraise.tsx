/*
 * Shows who has praised the person, with a count for each and the sum of them all. The dialog is
 * handed the signal itself and not its content, so it redraws when somebody joins in while it is
 * open. It only reads: the list is kept by whoever opened the dialog.
 */
import type { ReadonlySignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { showAppDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { Praisers } from './received';

/** Shows the person who has praised them. Others may still join in while it is open. */
export const showReceivedPraise = (praisers: ReadonlySignal<Praisers>): Promise<void> =>
  showAppDialog((dialog) => <ReceivedPraise praisers={praisers} close={() => dialog.close()} />, {
    name: 'on_mic_comment_profile',
    label: lookupMessage('on_mic_comment_profile_title'),
  });

/**
 * Reading the signal while drawing is what ties the dialog to it. A praiser shows up once the
 * signal is given a new value; altering the old one in place would go unnoticed.
 */
function ReceivedPraise({ praisers, close }: { praisers: ReadonlySignal<Praisers>; close: () => void }) {
  // Spread into an array of pairs of uid and details, because the list is gone through twice: for
  // the sum and for the entries.
  const people = [...praisers.value];
  // Adds up the counts and not the people: two praisers with 2 and 3 make 5. Without any praisers
  // it is 0.
  const total = people.reduce((sum, [, { count }]) => sum + count, 0);
  return (
    <div class="relative flex w-80 max-w-[calc(100cqw-48px)] flex-col items-center rounded-sheet bg-linear-to-b from-[#D7E8FF] to-white px-4 py-8 text-center text-deep">
      <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-3 top-3" onPress={close}>
        <Picture name="assets/channel/ic_search_close1.webp" class="size-6 text-deep/50" />
      </CompactIconButton>
      <Picture name="assets/channel/img_like.webp" class="size-14 animate-pop-in" />
      <h2 class="mt-2 font-semibold text-2xl">{lookupMessage('on_mic_comment_profile_title')}</h2>
      <p class="mt-2 font-semibold text-xs">
        {lookupMessage('on_mic_comment_like')}: {total}
      </p>
      <ul class="mt-3 flex max-h-72 w-full flex-wrap justify-center gap-x-3 gap-y-2 overflow-y-auto">
        {people.map(([uid, { nickname, count }]) => (
          <li key={uid} class="flex w-17 flex-col items-center gap-2 font-semibold text-xs">
            <span class="relative pb-0.5">
              <AvatarImage uid={uid} size={64} class="rounded-full border border-white" />
              <span class="absolute inset-x-0 bottom-0 mx-auto flex h-6 w-fit items-center gap-1 rounded-full bg-deep px-2 text-white">
                <Picture name="assets/channel/ic_comment_done.webp" class="size-4" />
                {count}
              </span>
            </span>
            <span dir="auto" class="line-clamp-2 w-full break-words">
              {nickname}
            </span>
          </li>
        ))}
      </ul>
    </div>
  );
}
