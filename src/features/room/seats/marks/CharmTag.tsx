/*
 * Shows a running count beside somebody on a seat, and lets the counting be started, restarted or
 * stopped. Both sides meet in the room's `charm`: the tag reads its signal and vanishes while
 * nothing is counted, and the menu switches it. The list behind the tag is loaded at the first
 * tap.
 */
import { lookupMessage } from '#l10n';
import { CharmSpecialFlag } from '#proto/gift/rankings_pb';
import { showActionSheet, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../../room';

/** How much somebody has been given on the seat; wings mark who leads. A tap shows by whom. */
export function CharmTag({ room, uid }: { room: Room; uid: bigint }) {
  const { charm } = room;
  if (!charm.isCounting.value) return null;
  // Somebody without a record yet shows 0 and no wings, rather than no tag.
  const { value = 0, specialFlag } = charm.charmOf(uid) ?? {};
  const leads = specialFlag === CharmSpecialFlag.FLAG_FIRST;
  const look = leads ? 'border border-white bg-linear-to-b from-[#FF85C3] to-[#FF31B2] px-1' : 'bg-black/50 px-1.5 text-white/80';
  return (
    <button
      type="button"
      aria-label={`${lookupMessage('word_charm')}: ${value}`}
      class={`pressable touch-target flex min-h-4 items-center gap-0.5 rounded-[14px] font-bold text-2xs text-white ${look}`}
      onClick={() => void import('./CharmList').then(({ openSeatCharmList }) => openSeatCharmList(room, uid))}
    >
      {leads && <Picture name="assets/channel/ic_channel_charm_tag_wing_left.webp" class="absolute -inset-s-2 top-px h-3.5 w-3" />}
      <Picture name="assets/channel/ic_channel_charm_tag.webp" class={`size-2.5 ${leads ? 'text-white' : ''}`} />
      {value}
      {leads && <Picture name="assets/channel/ic_channel_charm_tag_wing_right.webp" class="absolute -inset-e-2 top-px h-3.5 w-3" />}
    </button>
  );
}

/** Lets a manager count what people are given, start again from zero, or stop. */
export async function openCharmCounter({ charm }: Room): Promise<void> {
  // Errors are shown here, so both menu entries and the direct start below resolve even when the
  // switch fails.
  const set = (on: boolean) => charm.switchCounter(on).catch(showRequestError);
  // With no count running there is nothing to reset or stop, so it starts without a menu. While
  // one runs, switching on again is what resets it.
  if (!charm.isCounting.peek()) return void (await set(true));
  await showActionSheet(
    [
      { label: lookupMessage('channel_charm_switcher_reset'), action: () => set(true) },
      { label: lookupMessage('channel_charm_switcher_stop'), action: () => set(false), danger: true },
    ],
    { name: 'channel_charm_counter', title: lookupMessage('channel_charm_switcher'), inRoom: true },
  );
}
