/*
 * Shows three buttons that lead to the tabs of one page, but only to a user whom isCompanion
 * confirms. Until that answer is there, or if it is no, nothing is drawn and no news of newcomers
 * is fetched. The news ends up in the shared signal hasNewcomers, which puts a dot on the first
 * button.
 */
import { useEffect } from 'preact/hooks';
import { logInfo } from '#core/log';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { isCompanion } from '#features/companions/isCompanion';
import { hasNewcomers, lookForNewcomers } from '#features/contacts/closeFriends/newcomerNews';
import { lookupMessage } from '#l10n';
import { useFetched } from '#ui/lists/useFetched';
import { Picture } from '#ui/pictures/Picture';
import { RedDot } from '#ui/tell/badges';

/**
 * The position in this list is sent to the page as index, together with source, so a new order
 * here changes which index goes with which source. The const assertion keeps the message keys
 * literal for lookupMessage.
 */
const entrances = [
  { title: 'close_friend_im_tab_1_title', text: 'close_friend_im_tab_1_content', source: 'newcomer' },
  { title: 'close_friend_im_tab_2_title', text: 'close_friend_apprentices_task_title', source: 'buddy' },
  { title: 'close_friend_im_tab_3_title', text: 'close_friend_im_tab_3_content', source: 'customer' },
] as const;

/** Leads whoever can be hired to those who may want to play with them. */
export function CustomerEntrances() {
  // The id is peeked at, so a change of account alone doesn't render this again.
  const isWanted = useFetched(() => isCompanion(currentUserId.peek()));
  useEffect(() => {
    // News is a mere extra: if it can't be had, that is logged and the buttons still work.
    if (isWanted) lookForNewcomers().catch((error) => logInfo('close_friend', `no news of newcomers: ${error}`));
  }, [isWanted]);
  // Stands below the hooks because Preact needs them to run in the same order on every render.
  if (!isWanted) return null;
  return (
    <section class="px-4 py-2">
      <h2 class="pb-2 font-semibold text-sm">{lookupMessage('close_friend_im_tab_title')}</h2>
      <div class="flex gap-2 *:min-w-0 *:flex-1">
        {entrances.map(({ title, text, source }, index) => (
          <button
            key={source}
            type="button"
            class="pressable relative flex min-h-14 flex-col justify-center gap-1 rounded-card-small bg-[#FFF2D8] p-2 text-start text-deep"
            onClick={() => void openPage('closeFriend', { source, index })}
          >
            {source === 'newcomer' && hasNewcomers.value && <RedDot class="absolute end-2 top-2" />}
            <span class="line-clamp-2 font-semibold text-xs">{lookupMessage(title)}</span>
            <span class="flex max-w-full items-center gap-0.5 text-2xs text-[#7A5A1E]">
              <span class="truncate">{lookupMessage(text)}</span>
              <Picture name="assets/close_friend/general_arrows_right.webp" class="size-3 shrink-0" />
            </span>
          </button>
        ))}
      </div>
    </section>
  );
}
