import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { checkQuickChats } from '#features/quick-chats/catalogue';
import { lookupMessage } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import { MicMode } from '#proto/core/enums_pb';
import { ViewType } from '#proto/topic_channel/banners_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { CountBadge, RedDot } from '#ui/badges';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { useFetched } from '#ui/useFetched';
import { openPkModeSheet } from '../battle/Opponents';
import { openBookingSheet } from '../booking/BookingSheet';
import { play } from '../messages/play';
import type { Room } from '../room';
import { openCharmCounter } from '../seats/marks/CharmTag';
import { openRoomSettings } from '../settings/RoomSettings';
import { openEffectSettingsSheet } from './EffectSettings';
import { areEffectsReduced, setCleanMode } from './effects';
import { openEntry } from './openEntry';
import { type RoomTool, roomToolsFor, runTool, toolLabel } from './roomTools';

/** Everything that the room offers beyond its bottom bar. */
export const openRoomFunctionSheet = (room: Room): Promise<void> =>
  showSheet((sheet) => <FunctionSheet room={room} close={() => sheet.close()} />, {
    label: 'more',
    name: 'channel_functions',
    inRoom: true,
  });

/** Where the service's own entries stand. */
const Place = { popular: 14, activities: 15, games: 25 } as const;

function FunctionSheet({ room, close }: { room: Room; close: () => void }) {
  const entries = useFetched(() => unaryCall(TopicChannel.method.getBanners, { scenes: Object.values(Place) }, { silent: true }));
  useEffect(() => void checkQuickChats(), []);
  const isHost = room.seats.all.value[0]?.micId === room.seats.mine.value?.micId;
  const served = (place: number) =>
    (entries?.bannerList[place]?.banners ?? [])
      .filter(({ viewType }) => viewType !== ViewType.VIEW_TYPE_HOST_MIC || isHost)
      .map((entry) => (
        <Tile key={String(entry.bannerId)} label={entry.name} onTap={tap(() => openEntry(entry))}>
          <NetworkImageView address={entry.imageUri} class="size-15 rounded-card-small" />
        </Tile>
      ));
  /** The sheet goes first, so that what opens takes its place. */
  const tap = (action: () => unknown) => () => {
    close();
    void action();
  };
  const builtIn = (label: string, picture: PictureName, action: () => unknown, small = false) => (
    <Tile key={picture} label={label} onTap={tap(action)}>
      <Picture name={picture} class={small ? 'size-9' : 'size-15'} />
    </Tile>
  );

  return (
    <div class="flex flex-col gap-4 px-4 pt-2 pb-6">
      <Section>
        {room.roles.isManager.value &&
          builtIn(
            lookupMessage('channel_setting_title'),
            'assets/channel/ico_room_nav_rmanagetheroom.webp',
            () => openRoomSettings(room),
            true,
          )}
        {roomToolsFor(room).map((tool) => (
          <ToolTile
            key={tool.title}
            room={room}
            tool={tool}
            onTap={tool.isOn ? () => void runTool(room, tool) : tap(() => runTool(room, tool))}
          />
        ))}
      </Section>
      <Section title={lookupMessage('channel_popular_gameplay')}>
        {room.packets.bounds.value &&
          builtIn(
            lookupMessage('red_packet_lucky_bag'),
            'assets/channel/channel_more_function_red_packet.png',
            () => openPage('red_packet_setting'),
            true,
          )}
        {served(Place.popular)}
      </Section>
      <Section title={lookupMessage('channel_privilege_center')}>{served(Place.activities)}</Section>
      <Section title={lookupMessage('channel_popular_room_game')}>
        {served(Place.games)}
        {builtIn(lookupMessage('channel_gif_emoji_title1'), 'assets/channel/Dice.png', () => play(room, 'dice'))}
        {builtIn(lookupMessage('channel_gif_emoji_title2'), 'assets/channel/rockpaperscissors.png', () => play(room, 'hands'))}
        {builtIn(lookupMessage('draw_between_mic'), 'assets/channel/randomone.png', () => drawSeat(room))}
        {room.roles.isManager.value &&
          room.info.more.value?.showPkBtn &&
          builtIn(lookupMessage('cross_room_pk_button'), 'assets/channel/in_channel_start_pk_logo.webp', () => openPkModeSheet(room), true)}
        {room.seats.mine.value &&
          room.info.micMode.value === MicMode.HIGH_AUDIO_QUALITY_MODE &&
          builtIn(
            lookupMessage('gang_up_booking_receiver_dialog_title'),
            'assets/channel/ic_channel_gang_up_booking_alarm.webp',
            () => openBookingSheet(room),
            true,
          )}
        {room.roles.isManager.value &&
          builtIn(lookupMessage('channel_charm_switcher'), 'assets/channel/ic_charm_switcher.png', () => openCharmCounter(room), true)}
      </Section>
      <Section title={lookupMessage('channel_function_setting_title')}>
        <Tile label={lookupMessage('channel_function_setting_effect_setting')} onTap={tap(() => openEffectSettingsSheet(room))}>
          <Picture name="assets/channel/channel_more_function_special_effect_on.png" class="size-9" />
          {areEffectsReduced() && (
            <b class="absolute inset-e-1 top-1 rounded-full bg-accent px-1 text-2xs text-on-accent">{lookupMessage('control_off')}</b>
          )}
        </Tile>
        {builtIn(
          lookupMessage('channel_function_setting_clear_screen'),
          'assets/channel/channel_more_function_clear_screen_ic.png',
          () => setCleanMode(room, true),
          true,
        )}
      </Section>
    </div>
  );
}

function Section({ title, children }: { title?: string; children: ComponentChildren }) {
  const tiles = [children].flat(2).filter(Boolean);
  if (!tiles.length) return null;
  return (
    <section>
      {title && <h3 class="pb-3 font-semibold text-sm">{title}</h3>}
      <div class="grid grid-cols-4 gap-y-4">{tiles}</div>
    </section>
  );
}

interface TileProps {
  label: string;
  /** What a screen reader says before the label */
  name?: string;
  onTap: () => void;
  children: ComponentChildren;
}

const Tile = ({ label, name, onTap, children }: TileProps) => (
  <button
    type="button"
    class="pressable flex min-w-0 flex-col items-center gap-1.5 rounded-card-small px-1 -outline-offset-2"
    onClick={onTap}
  >
    <span class="relative grid size-15 place-items-center rounded-card-small bg-white/5">{children}</span>
    <span class="wrap-anywhere line-clamp-3 hyphens-auto text-center text-2xs">
      {name && name !== label && <span class="sr-only">{name}</span>} {label}
    </span>
  </button>
);

/** What is switched on and off here stays in view. */
function ToolTile({ room, tool, onTap }: { room: Room; tool: RoomTool; onTap: () => void }) {
  const isOn = tool.isOn?.(room) ?? true;
  const count = tool.count?.() ?? 0;
  return (
    <Tile label={toolLabel(tool, room)} name={lookupMessage(tool.title)} onTap={onTap}>
      <Picture name={isOn ? tool.picture : (tool.offPicture ?? tool.picture)} class="size-7" />
      {tool.mark?.isDue() && <RedDot class="absolute inset-e-1 top-1" />}
      {count > 0 && <CountBadge count={count} class="absolute! inset-e-0 -top-1 text-2xs!" />}
    </Tile>
  );
}

/** Lets the service pick one of those who sit on a seat. */
async function drawSeat({ id: channelId, seats }: Room) {
  if (seats.all.peek().filter(({ micUid }) => micUid > 0n).length < 2) return showLocalizedToast('draw_game_tips');
  await unaryCall(Channel.method.ballot, { channelId }).catch(showRequestError);
}
