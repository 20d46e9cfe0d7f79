import { openPage } from '#core/pages';
import { unreadTotal } from '#features/chat/list/chatList';
import { lookupMessage } from '#l10n';
import { MicMode } from '#proto/core/enums_pb';
import { CountBadge, RedDot } from '#ui/badges';
import { CompactIconButton } from '#ui/CompactIconButton';
import { showLocalizedToast } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { setCleanMode } from './effects';
import { giftMark, mayManageSeats, micManagementMark } from './newMarks';

/** The row at the lower edge of the room: own sound and microphone, writing, emojis, and the way to everything else. */
export const BottomBar = ({ room }: { room: Room }) => (
  <footer class="flex h-15 shrink-0 items-center gap-2 px-4 pb-[env(safe-area-inset-bottom)] box-content">
    <MicrophoneButton room={room} />
    <SoundButton room={room} />
    <button
      type="button"
      class="pressable h-9 min-w-0 flex-1 truncate rounded-full bg-white/10 px-4 text-start text-sm text-white/54"
      onClick={() => room.input.show()}
    >
      {lookupMessage('channel_input_say_hi')}
    </button>
    {room.isClean.value && (
      <BarButton
        label={lookupMessage('channel_function_setting_clear_screen')}
        pressed
        picture="assets/channel/channel_more_function_clear_screen_ic_open.png"
        onPress={() => setCleanMode(room, false)}
      />
    )}
    {(room.seats.mine.value || room.info.micMode.value === MicMode.LOBBY_MODE) && (
      <BarButton
        label={lookupMessage('control_emoji')}
        picture="assets/channel/ic_36_room_magic_emoji_black_new.png"
        onPress={room.input.showSeatEmojis}
      />
    )}
    <ChatsButton />
    <BarButton
      label={lookupMessage('more')}
      picture="assets/channel/ic_36_room_more.webp"
      isNew={mayManageSeats(room) && micManagementMark.isDue()}
      onPress={() => void import('./FunctionSheet').then(({ openRoomFunctionSheet }) => openRoomFunctionSheet(room))}
    />
    <BarButton
      label={lookupMessage('present_tab_gift')}
      picture="assets/channel/ic_36_room_gift.webp"
      isNew={giftMark.isDue()}
      onPress={() => {
        giftMark.clear();
        void openPage('channel/present');
      }}
    />
  </footer>
);

interface BarButtonProps {
  label: string;
  picture: PictureName;
  pressed?: boolean;
  /** Draws the person's eye to what they haven't opened yet. */
  isNew?: boolean;
  onPress: () => unknown;
}

const BarButton = ({ label, picture, pressed, isNew, onPress }: BarButtonProps) => (
  <CompactIconButton label={label} pressed={pressed} onPress={onPress}>
    <Picture name={picture} class="size-9" />
    {isNew && <RedDot size={8} class="absolute inset-e-0 top-0" />}
  </CompactIconButton>
);

/** Private chats, over the room. */
const ChatsButton = () => (
  <span class="relative flex">
    <BarButton
      label={lookupMessage('message_sub_tab_title_message')}
      picture="assets/channel/ic_36_room_message_new.png"
      onPress={() => void import('./PrivateChats').then(({ openPrivateChats }) => openPrivateChats())}
    />
    {unreadTotal.value > 0 && (
      <span class="pointer-events-none absolute inset-e-0 -top-1 flex">
        <CountBadge count={unreadTotal.value} class="text-2xs!" />
      </span>
    )}
  </span>
);

/** Silences the room on this device alone. */
function SoundButton({ room: { isSoundOff } }: { room: Room }) {
  const isOff = isSoundOff.value;
  return (
    <BarButton
      label={lookupMessage('channel_voice_setting_dialog_speaker')}
      pressed={!isOff}
      picture={isOff ? 'assets/channel/channel_live_bottom_voice_off_new.png' : 'assets/channel/channel_live_bottom_voice_on_new.png'}
      onPress={() => {
        isSoundOff.value = !isOff;
        showLocalizedToast(isOff ? 'room_sound_on' : 'room_sound_off');
      }}
    />
  );
}

/** Only for those who sit on a seat. */
function MicrophoneButton({ room: { seats, microphone } }: { room: Room }) {
  if (!seats.mine.value) return null;
  const isOff = microphone.isSelfMuted.value;
  return (
    <BarButton
      label={lookupMessage('channel_voice_setting_microphone_volume')}
      pressed={!isOff}
      picture={isOff ? 'assets/channel/channel_live_bottom_mic_off_new.png' : 'assets/channel/channel_live_bottom_mic_on_new.png'}
      onPress={() => {
        if (microphone.setSelfMute(!isOff)) showLocalizedToast(isOff ? 'self_microphone_on' : 'self_microphone_off');
      }}
    />
  );
}
