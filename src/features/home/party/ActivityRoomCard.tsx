/*
 * Draws one wide card for a room with an activity, and a tap anywhere on it opens that room. The
 * service's answer supplies the background, the colours of the name, the theme, the time and the
 * gifts, while the badge, heat and cover come from the room inside it. What the activity leaves
 * out is replaced here: a bundled picture for the background, two golds for the name. `GiftLanes`
 * lies over the rest and lets taps through.
 */
import { lookupMessage } from '#l10n';
import type { ActivityRoomInfo } from '#proto/topic_channel/room_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { GradientText } from '#ui/tell/GradientText';
import { CyclingFaces } from '../rooms/CyclingFaces';
import { HeatMark } from '../rooms/HeatMark';
import { KindBadge } from '../rooms/KindBadge';
import { openRoom } from '../rooms/openRoom';
import { idOf } from '../rooms/roomFacts';
import { GiftLanes } from './GiftLanes';

/** "#RRGGBB", "RRGGBB" or "AARRGGBB", as the service writes colours, in the way of style sheets. */
function colourOf(text: string): string {
  // Style sheets want the alpha last, the service puts it first. "#80FF0000" loses its "#", has
  // eight digits and becomes "#FF000080"; "FFFCBF" has six and only gets the "#" back. More than
  // six digits is taken to mean that two of alpha lead.
  const digits = text.replace('#', '');
  return digits.length > 6 ? `#${digits.slice(2)}${digits.slice(0, 2)}` : `#${digits}`;
}

/** The room with something special on, over all others. */
export function ActivityRoomCard({ activity }: { activity: ActivityRoomInfo }) {
  // Renamed to `room` because the room has a `channelInfo` of its own, from which the name is read
  // further down.
  const {
    channelInfo: room,
    activityBgPic,
    activityNameColors,
    activityTheme,
    activityTimeText,
    activityGiftBarrages,
    seatUids,
  } = activity;
  // Without a room there is nothing to open and no name or cover to show, so the whole card is
  // left out.
  if (!room) return null;
  // One element for three cases: no background given, one still loading, and one that failed to
  // load. The card thus never stands without a ground under its white text.
  const ground = <Picture name="assets/home/home_party_channel_live_item_bg.png" fit="cover" class="size-full" />;
  // An empty list stays empty here, and the gradient below then falls back to its own two colours.
  const colours = activityNameColors.map(colourOf);
  return (
    <div class="px-4 pt-1 pb-2.5">
      <TapGuard class="relative flex min-h-40 w-full gap-4 overflow-hidden p-2.5 rounded-card text-white" onTap={() => openRoom(room, 78)}>
        <span class="absolute inset-0">
          {activityBgPic ? <NetworkImageView address={activityBgPic} class="size-full" placeholder={ground} failed={ground} /> : ground}
          <span class="absolute inset-0 bg-black/40" />
        </span>
        <span class="relative size-35 shrink-0 overflow-hidden rounded-card">
          <NetworkImageView address={avatarUrl('channel', idOf(room), room.avatarObjectKey, { size: 140 })} class="size-full" />
          <span class="absolute inset-x-0 bottom-0 h-20 bg-linear-to-t from-black to-transparent" />
          <KindBadge room={room} class="absolute inset-s-1.75 top-1.75" />
          <HeatMark room={room} class="absolute inset-s-2 bottom-2" />
        </span>
        <span class="relative flex min-w-0 flex-1 flex-col items-start">
          <GradientText
            colors={colours.length ? colours : ['#FFFCBF', '#FFBC36']}
            class="line-clamp-2 whitespace-normal! font-bold text-lg leading-tight"
          >
            {room.channelInfo?.name}
          </GradientText>
          <span class="mt-2 line-clamp-2 text-2xs">
            <span class="font-semibold">{lookupMessage('home_activity_channel_time')}</span> <bdi>{activityTimeText}</bdi>
          </span>
          <span class="mt-0.5 line-clamp-3 text-2xs">
            <bdi>{activityTheme}</bdi>
          </span>
          <span class="mt-auto pt-1">
            <CyclingFaces uids={seatUids} size={26} step={20} most={7} />
          </span>
        </span>
        <GiftLanes gifts={activityGiftBarrages} />
      </TapGuard>
    </div>
  );
}
