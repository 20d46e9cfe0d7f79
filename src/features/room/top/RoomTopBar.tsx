import { lookupMessage } from '#l10n';
import { CompactIconButton } from '#ui/CompactIconButton';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/TapGuard';
import { AudienceStrip } from '../members/AudienceStrip';
import type { Room } from '../room';
import { openExitMenu } from './ExitMenu';

export function RoomTopBar({ room, onMinimise }: { room: Room; onMinimise: () => void }) {
  return (
    <header class="flex h-11 shrink-0 items-center gap-4 px-3">
      <CompactIconButton label={lookupMessage('channel_minimize_text')} onPress={onMinimise}>
        <Picture name="assets/login/ico_back_white.webp" class="size-6" />
      </CompactIconButton>
      <RoomTitle room={room} />
      <AudienceStrip room={room} />
      <OnlineCount room={room} />
      <CompactIconButton label={lookupMessage('channel_exit_text')} onPress={() => void openExitMenu(onMinimise)}>
        <Picture name="assets/channel/ic_24_room_exit.webp" class="size-6" />
      </CompactIconButton>
    </header>
  );
}

function RoomTitle({ room: { info } }: { room: Room }) {
  return (
    <div class="flex min-w-0 flex-col">
      <span class="flex items-center gap-px font-bold text-xs">
        {info.isLocked.value && <Picture name="assets/channel/ic_24_room_lock.webp" class="size-3 shrink-0" />}
        <span class="truncate">{info.name.value}</span>
      </span>
      <span class="truncate text-[8px] text-ink-quiet">
        {lookupMessage('channel_id')}: {String(info.displayId)}
      </span>
    </div>
  );
}

function OnlineCount({ room }: { room: Room }) {
  return (
    <TapGuard
      onTap={() => void import('../members/MemberLists').then(({ openMemberLists }) => openMemberLists(room))}
      class="touch-target relative flex h-6 items-center gap-0.75 rounded-[9px] bg-black/10 px-2 font-medium text-2xs text-white/80"
    >
      <Picture name="assets/channel/ic_online_user.webp" class="size-3" />
      {room.info.onlineCount.value}
    </TapGuard>
  );
}
