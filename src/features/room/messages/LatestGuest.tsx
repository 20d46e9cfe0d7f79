import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';

const SHOWN_MS = 5_000;

/** Who has just come in, in one line, where a game has the place of the chat. */
export function LatestGuest({ room }: { room: Room }) {
  const latest = room.chat.lines.value.findLast(({ content }) => content.case === 'enter');
  const passed = useSignal(latest?.key);
  useEffect(() => {
    const timer = setTimeout(() => {
      passed.value = latest?.key;
    }, SHOWN_MS);
    return () => clearTimeout(timer);
  }, [latest?.key]);
  if (latest?.content.case !== 'enter' || latest.key === passed.value) return null;
  const { uid, username } = latest.content.value;
  return (
    <p class="mx-4 flex w-fit max-w-[calc(100%-32px)] shrink-0 gap-1 rounded-chip bg-white/5 px-2 py-1 text-white text-xs">
      <button
        type="button"
        dir="auto"
        class="pressable truncate font-semibold text-accent-bright"
        onClick={() => void openUserCard(room, uid)}
      >
        {username}
      </button>
      {lookupMessage('channel_msg_list_enter_room')}
    </p>
  );
}
