import { openPage } from '#core/pages';
import { performanceTier } from '#core/performance';
import { lookupMessage } from '#l10n';
import { MicSpaceMode } from '#proto/channel/enums_pb';
import { MicMode } from '#proto/core/enums_pb';
import { ChatPill, NewsPill } from '../messages/ChatPill';
import type { Room } from '../room';
import { openMicQueue } from '../seats/managing/QueueSheet';
import { BarButton, ChatsButton, MicrophoneButton, SoundButton } from './barButtons';
import { setCleanMode } from './effects';
import { giftMark, hasNewTools } from './newMarks';

/**
 * The row at the lower edge of the room: own sound and microphone, writing, emojis, and the way to everything else.
 * Which buttons stand there depends on what people do in the room.
 */
export function BottomBar({ room }: { room: Room }) {
  const { info, seats, waitList, pk } = room;
  const isLobby = info.micMode.value === MicMode.LOBBY_MODE;
  const waiting = waitList.all.value.length;
  return (
    <footer class="flex h-15 shrink-0 items-center gap-2 px-4 pb-[env(safe-area-inset-bottom)] box-content">
      <MicrophoneButton room={room} />
      <SoundButton room={room} />
      {room.game.isFullScreen.value ? <NewsPill room={room} /> : <ChatPill room={room} />}
      {room.isClean.value && (
        <BarButton
          label={lookupMessage('channel_function_setting_clear_screen')}
          pressed
          picture="assets/channel/channel_more_function_clear_screen_ic_open.png"
          onPress={() => setCleanMode(room, false)}
        />
      )}
      {isLobby && seats.spaceMode.value === MicSpaceMode.RANK_MODE && (
        <BarButton
          label={lookupMessage('waiting_list')}
          picture="assets/channel/ic_36_room_micmode.webp"
          count={waiting > 1 ? waiting : 0}
          onPress={() => openMicQueue(room)}
        />
      )}
      {(seats.mine.value || isLobby) && (
        <BarButton
          label={lookupMessage('control_emoji')}
          picture="assets/channel/ic_36_room_magic_emoji_black_new.png"
          onPress={room.input.showSeatEmojis}
        />
      )}
      {pk.running.value && (
        <BarButton
          label={lookupMessage('pk_mode_in_room_title')}
          picture="assets/channel/channel_battle_entrance_new.png"
          onPress={() => void import('../pk/PkGivers').then(({ openPkContribution }) => openPkContribution(room, 'left'))}
        />
      )}
      <ChatsButton />
      <BarButton
        label={lookupMessage('more')}
        picture="assets/channel/ic_36_room_more.webp"
        isNew={hasNewTools(room)}
        onPress={() => void import('./FunctionSheet').then(({ openRoomFunctionSheet }) => openRoomFunctionSheet(room))}
      />
      <BarButton
        label={lookupMessage('present_tab_gift')}
        picture={
          giftMark.isDue() && performanceTier.value !== 'low' ? 'assets/present/send_gif.gif' : 'assets/channel/ic_36_room_gift.webp'
        }
        isNew={giftMark.isDue()}
        onPress={() => {
          giftMark.clear();
          void openPage('channel/present');
        }}
      />
    </footer>
  );
}
