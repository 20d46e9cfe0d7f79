/*
 * Draws the bar at the top of a room, from the way back through title, audience and online count
 * to sharing and leaving. The parts take the same room object and read its signals themselves, so
 * a change of name, lock or role redraws the part concerned. Settings, member lists and the kind
 * switcher are loaded at the tap, while sharing and the exit menu come with the bar. A passing
 * room loses its share button, its number and the way into its settings.
 */
import { lookupMessage } from '#l10n';
import { ChannelType } from '#proto/core/enums_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import { MarqueeText } from '#ui/tell/MarqueeText';
import { AudienceStrip } from '../members/AudienceStrip';
import type { Room } from '../room';
import { shareRoom } from '../shareRoom';
import { openExitMenu } from './ExitMenu';
import { toggleRoomFavourite } from './favourite';
import { NiceNumber } from './NiceNumber';

/**
 * The one callback serves twice: the back button calls it directly, and the exit menu gets it for
 * its own minimise choice.
 */
export function RoomTopBar({ room, onMinimise }: { room: Room; onMinimise: () => void }) {
  return (
    <header
      data-title={room.info.name.value}
      class="scrollbar-none flex min-h-11 shrink-0 items-center py-1 gap-[min(14px,3cqw)] overflow-x-auto px-3"
    >
      <CompactIconButton label={lookupMessage('channel_minimize_text')} onPress={onMinimise}>
        <Picture name="assets/login/ico_back_white.webp" class="size-6" />
      </CompactIconButton>
      <RoomTitle room={room} />
      <AudienceStrip room={room} />
      <OnlineCount room={room} />
      <FavouriteOrKind room={room} />
      {!room.info.isPassing && (
        <CompactIconButton label={lookupMessage('channel_detail_share')} onPress={() => shareRoom(room)}>
          <Picture name="assets/channel/ic_24_room_share.webp" class="size-6" />
        </CompactIconButton>
      )}
      <CompactIconButton label={lookupMessage('channel_exit_text')} onPress={() => void openExitMenu(onMinimise)}>
        <Picture name="assets/channel/ic_24_room_exit.webp" class="size-6" />
      </CompactIconButton>
    </header>
  );
}

/**
 * The title is also the button to the settings. In a passing room it is disabled yet keeps full
 * opacity, so it reads as a plain heading and not as a control switched off.
 */
function RoomTitle({ room }: { room: Room }) {
  // Lock and name are signals and are read with .value below; the other four are plain values, so
  // a change in them alone does not redraw the title.
  const { type, isPassing, isLocked, name, displayId, hasNiceId } = room.info;
  return (
    <TapGuard
      disabled={isPassing}
      onTap={async () => void (await import('../settings/RoomSettings')).openRoomSettings(room)}
      class="flex min-w-[22cqw] max-w-[30cqw] flex-col disabled:opacity-100"
    >
      <span data-hint="name" class="flex items-center gap-px font-bold text-xs leading-tight">
        {isLocked.value && <Picture name="assets/channel/ic_24_room_lock.webp" class="size-3 shrink-0" />}
        <MarqueeText pause={5000} class="min-w-0">
          {name.value}
        </MarqueeText>
      </span>
      {type === ChannelType.COMPETITION && (
        <span class="truncate text-2xs text-white/80 leading-tight">{lookupMessage('championship_entrance_v2_title')}</span>
      )}
      {!isPassing && (
        <span class={`truncate text-2xs text-white/80 leading-tight ${hasNiceId ? 'pt-0.5' : ''}`}>
          <span class="sr-only">{lookupMessage('channel_id')}:</span>{' '}
          {hasNiceId ? (
            <NiceNumber>{String(displayId)}</NiceNumber>
          ) : (
            <>
              <span aria-hidden="true">ID</span> {String(displayId)}
            </>
          )}
        </span>
      )}
    </TapGuard>
  );
}

/** Offers a guest to keep the room. Who looks after it can see and change here what it is for. */
function FavouriteOrKind({ room }: { room: Room }) {
  const { type, isPassing, isFavourite, tabLogo } = room.info;
  // Comes before the check for a passing room, so a manager sees the championship logo there too.
  // Anyone else in a competition goes on to the checks below.
  if (type === ChannelType.COMPETITION && room.roles.isManager.value)
    return <Picture name="assets/channel/ic_championship_logo.webp" class="size-5 shrink-0" />;
  if (isPassing) return null;
  // Being head or having kept the room already ends the offer. A manager who is neither gets this
  // button first, and the kind switcher takes its place once the room is a favourite.
  if (!room.roles.isHead.value && !isFavourite.value) {
    return (
      <CompactIconButton label={lookupMessage('channel_detail_collect')} onPress={() => toggleRoomFavourite(room)}>
        <Picture name="assets/channel/channel_collect.png" class="size-6" />
      </CompactIconButton>
    );
  }
  // What is left is a head or someone who has kept the room; unless they are a manager too,
  // nothing is drawn.
  if (!room.roles.isManager.value) return null;
  return (
    <TapGuard
      label={lookupMessage('home_create_room_type')}
      onTap={async () => void (await import('./SwitchKind')).openSwitchKind(room)}
      class="touch-target flex h-5 items-center gap-1"
    >
      <NetworkImageView address={tabLogo.value} class="size-5" />
      <Picture name="assets/channel/ico_an.webp" class="size-3" />
    </TapGuard>
  );
}

/**
 * The number shown is at least 1, so a count of 0, for example before a first value has come, does
 * not make the room look empty to someone who is in it.
 */
function OnlineCount({ room }: { room: Room }) {
  return (
    <TapGuard
      onTap={async () => void (await import('../members/MemberLists')).openMemberLists(room)}
      class="touch-target flex min-h-6 items-center gap-0.75 rounded-[9px] bg-black/10 px-2 font-medium text-2xs text-white/80"
    >
      <Picture name="assets/channel/ic_online_user.webp" class="size-3" />
      <span class="sr-only">{lookupMessage('channel_online_title')}</span>
      {Math.max(1, room.info.onlineCount.value)}
    </TapGuard>
  );
}
