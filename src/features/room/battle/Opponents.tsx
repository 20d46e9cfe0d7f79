/*
 * Leads from the choice of a PK mode to the challenge of another room. The first sheet hands back
 * the function that opens the second step, and the sheet of opponents then searches, lists rooms
 * and sends invitations through room.battle. One invitation at a time may be open: while it waits,
 * the buttons of all rows answer with a toast only. A refusal, a failure or the end of the wait
 * frees them, and a battle that starts closes the sheet.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { PkChannel } from '#proto/topic_channel/pk_pb';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { SearchField } from '#ui/write/SearchField';
import { openStartPk } from '../pk/StartPk';
import type { Room } from '../room';
import { openBattlePage } from './openBattlePage';

/** Lets a manager choose whom to play against: another room, or one half of the seats against the other. */
export async function openPkModeSheet(room: Room): Promise<void> {
  // The sheet's result is the next step itself, not a name for it. Both openOpponents and
  // openStartPk take the room, so either can be handed over and called once this sheet has closed.
  const open = await showSheet<(room: Room) => Promise<void>>(
    (sheet) => (
      <div class="grid grid-cols-2 gap-3 px-4 pb-6">
        <Mode
          picture="assets/channel/pk_mode_between_channel.png"
          title="pk_mode_cross_room_title"
          text="pk_mode_cross_room_desc"
          onTap={() => sheet.close(openOpponents)}
        />
        <Mode
          picture="assets/channel/pk_mode_in_channel.png"
          title="pk_mode_in_room_title"
          text="pk_mode_in_room_desc"
          onTap={() => sheet.close(openStartPk)}
        />
      </div>
    ),
    { name: 'pk_mode', title: lookupMessage('pk_mode_select_title'), inRoom: true },
  );
  // Without a choice there is nothing to call, and the promise simply ends.
  await open?.(room);
}

/**
 * Title and text are message keys, not finished words; Mode looks them up when it draws.
 */
interface ModeProps {
  picture: PictureName;
  title: PlainMessageKey;
  text: PlainMessageKey;
  onTap: () => void;
}

const Mode = ({ picture, title, text, onTap }: ModeProps) => (
  <button type="button" class="pressable flex flex-col items-center gap-1 rounded-card bg-white/5 p-3 text-center" onClick={onTap}>
    <Picture name={picture} class="h-auto w-full rounded-card-small" />
    <b class="pt-1 font-semibold text-sm">{lookupMessage(title)}</b>
    <span class="text-2xs text-ink-quiet">{lookupMessage(text)}</span>
  </button>
);

/**
 * Closes without a value, since the sheet has no result: what comes of it shows in room.battle.
 */
const openOpponents = (room: Room): Promise<void> =>
  showSheet((sheet) => <Opponents room={room} close={() => sheet.close()} />, {
    name: 'pk_opponents',
    title: lookupMessage('cross_room_pk_title'),
    inRoom: true,
    trailing: (
      <CompactIconButton label={lookupMessage('in_channel_pk_start_rules')} onPress={openBattlePage}>
        <Picture name="assets/common/normal_rule_white_ic.png" class="size-5" />
      </CompactIconButton>
    ),
    height: 560,
  });

/**
 * How long an invited room holds up the others, in milliseconds. Asked at 12:00:00, the buttons
 * are free again at 12:00:15 if no answer came.
 */
const WAIT_MS = 15_000;

function Opponents({ room: { battle }, close }: { room: Room; close: () => void }) {
  // Stays empty until the first answer, so the line for an empty list is what shows first.
  const rooms = useSignal<readonly PkChannel[]>([]);
  const keyword = useSignal('');
  /** The room that was asked last, and until when it may answer */
  const invited = useSignal<{ id: bigint; until: number } | undefined>(undefined);
  // The end of the countdown clears invited, which gives all rows their button back. While nobody
  // is asked the target is 0, a moment long past.
  const secondsLeft = useSecondsLeft(invited.value?.until ?? 0, () => {
    invited.value = undefined;
  });
  // Numbers the searches. It is a ref because a change of it needs no new drawing.
  const asked = useRef(0);

  // Runs on each change of the field, on its search action and on the refresh button, so several
  // requests may be under way at once.
  async function search() {
    const number = ++asked.current;
    // Blank words become an empty keyword, for which the service proposes rooms. A failed search
    // counts as one that found nothing.
    const found = await battle.search(keyword.peek().trim()).catch(() => []);
    // Only the latest search may fill the list. If search 1 is slow and search 2 has answered
    // already, 1 is no longer the current number and its rooms are dropped.
    if (number === asked.current) rooms.value = found;
  }
  useEffect(() => void search(), [keyword.value]);
  // Who was refused can ask another room at once.
  useEffect(
    () =>
      battle.onEvent(({ event }) => {
        // Frees the buttons before the 15 s are over. The effect returns what onEvent gives back,
        // so the listening ends with the sheet.
        if (event.case === 'pkInvitationDeny') invited.value = undefined;
      }),
    [],
  );
  // An accepted invitation is noticed here: the push that starts the battle fills running. If a
  // battle runs already when the sheet opens, it closes at once.
  useEffect(() => {
    if (battle.running.value) close();
  }, [battle.running.value]);

  async function challenge(id: bigint) {
    // One wait holds for all rooms; the toast tells whether this room or another one is being
    // waited for.
    if (invited.value)
      return showLocalizedToast(invited.value.id === id ? 'cross_room_pk_invite_interval' : 'cross_room_pk_invite_has_other');
    // Set before the request goes out, so a second tap meets the check above while the first is
    // still on its way.
    invited.value = { id, until: Date.now() + WAIT_MS };
    try {
      // Success means only that the invitation was sent. The wait goes on until the other room
      // answers or the time is up.
      await battle.challenge(id);
      showLocalizedToast('cross_room_pk_invite_toast');
    } catch (error) {
      // Without this a failed request would block all rows for the full 15 s, though nobody was
      // invited.
      invited.value = undefined;
      showRequestError(error);
    }
  }

  return (
    <div class="flex h-full flex-col gap-2">
      <SearchField
        value={keyword}
        hint={lookupMessage('cross_room_pk_search_hint')}
        digitsOnly
        onSearch={() => void search()}
        class="mx-4"
      />
      <div class="flex items-center justify-between px-4">
        <h3 class={`font-bold text-sm ${keyword.value.trim() ? 'invisible' : ''}`}>{lookupMessage('cross_room_pk_recommend')}</h3>
        <CompactIconButton label={lookupMessage('cross_room_pk_recommend')} onPress={search}>
          <Picture name="assets/common/normal_refresh_white_ic.png" class="size-5" />
        </CompactIconButton>
      </div>
      {rooms.value.length ? (
        <ul class="min-h-0 flex-1 overflow-y-auto">
          {rooms.value.map(({ channelId, channelName, channelDisplayId }) => (
            <li key={channelId} class="flex h-16 items-center gap-3 px-4">
              <AvatarImage uid={channelId} url={avatarUrl('channel', channelId, '')} size={48} class="rounded-card-small" />
              <span class="min-w-0 flex-1">
                <span class="block truncate text-sm">
                  <bdi class="own-end">{channelName}</bdi>
                </span>
                <span class="text-2xs text-ink-quiet">
                  {lookupMessage('channel_detail_room_id')} {String(channelDisplayId)}
                </span>
              </span>
              <button
                type="button"
                class={`pressable h-7 min-w-14 rounded-full px-3 font-semibold text-white text-xs ${invited.value ? 'bg-white/20' : 'bg-linear-to-r from-[#FF18A3] to-[#1154FF]'}`}
                onClick={() => void challenge(channelId)}
              >
                {invited.value?.id === channelId
                  ? lookupMessage('share_dialog_button_cd', { cd: secondsLeft })
                  : lookupMessage('cross_room_pk_button')}
              </button>
            </li>
          ))}
        </ul>
      ) : (
        <p class="grid flex-1 place-items-center text-sm text-white/80">{lookupMessage('apprentice_list_empty')}</p>
      )}
    </div>
  );
}
