/*
 * Shows a chip for the calls that friends have sent, and behind it a sheet that lists them. Chip
 * and sheet both read `room.calls.all`, so they follow the same list while it changes. Pressing
 * the button of a call closes the sheet and hands the call's room and token to `enterInvited`.
 */
import { useEffect } from 'preact/hooks';
import { checkRelation, contactOf } from '#features/contacts';
import { lookupMessage } from '#l10n';
import type { InviteInfo } from '#proto/game/invite/invite_pb';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { enterInvited } from '../enterInvited';
import type { Room } from '../room';

/** Friends call for players elsewhere: their faces lead to the calls. */
export function CallsChip({ room }: { room: Room }) {
  // The first call lends its face to the chip. With three calls the number 3 stands beside it;
  // with a single one the number is left out, though the label for screen readers still says 1.
  const calls = room.calls.all.value;
  if (!calls.length) return null;
  return (
    <button
      type="button"
      aria-label={`${lookupMessage('channel_game_invite_im_team_up')}: ${calls.length}`}
      class="pressable touch-target flex min-h-6 shrink-0 items-center gap-1 rounded-full bg-white/10 py-0.5 ps-0.5 pe-2 font-semibold text-2xs text-white"
      onClick={() => void openCalls(room)}
    >
      <AvatarImage uid={calls[0]!.initiatorUid} size={20} />
      {lookupMessage('channel_game_invite_play')}
      {calls.length > 1 && <span class="text-accent">{calls.length}</span>}
    </button>
  );
}

const openCalls = (room: Room): Promise<void> =>
  showSheet((sheet) => <Calls room={room} close={sheet.close} />, {
    name: 'channel_live_invites',
    title: lookupMessage('channel_game_invite_im_team_up'),
    inRoom: true,
  });

/**
 * Reads the list itself instead of being given it by the chip, so an open sheet keeps up with
 * calls that come and go. When the last one goes, the sheet stays open and says so, while the chip
 * disappears.
 */
function Calls({ room, close }: { room: Room; close: () => void }) {
  const calls = room.calls.all.value;
  if (!calls.length)
    return <EmptyStateView picture="assets/default/empty_orders.webp" text={lookupMessage('championship_invite_invalid')} />;
  return (
    <ul class="pb-4">
      {calls.map((call) => (
        <Call key={call.inviteId} call={call} close={close} />
      ))}
    </ul>
  );
}

function Call({
  call: { initiatorUid: uid, targetChannelId, gameInviteStr, imGameInviteTabName, joinChannelToken },
  close,
}: {
  call: InviteInfo;
  close: () => void;
}) {
  // Runs again only when the row gets another `uid`. `void` drops the result, since an effect may
  // return nothing but a cleanup function. The name below is read from a signal, so it can replace
  // `gameInviteStr` as soon as the contact is known.
  useEffect(() => void checkRelation(uid, 'room_invites'), [uid]);
  return (
    <li class="flex h-18 items-center gap-3 px-4">
      <AvatarImage uid={uid} size={48} />
      <span class="min-w-0 flex-1">
        <bdi class="block truncate font-semibold text-sm">{contactOf(uid).value?.nickname ?? gameInviteStr}</bdi>
        <span class="block truncate text-ink-quiet text-xs">{imGameInviteTabName}</span>
      </span>
      <CapsuleButton
        size="small"
        onPress={() => {
          // The sheet goes first, so that it doesn't lie over the room that is being entered.
          close();
          void enterInvited(targetChannelId, { short_lived_token: joinChannelToken });
        }}
      >
        {lookupMessage('join_group')}
      </CapsuleButton>
    </li>
  );
}
