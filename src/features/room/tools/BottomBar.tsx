import { lookupMessage } from '#l10n';
import { MicSpaceMode } from '#proto/channel/enums_pb';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { ChatPill, NewsPill, openChatSheet } from '../messages/ChatPill';
import type { Room } from '../room';
import { onQueueTapped } from '../seats/managing/QueueSheet';
import { BarButton, ChatsButton, GiftButton, MicrophoneButton, SoundButton } from './barButtons';
import { setCleanMode } from './effects';
import { hasNewTools } from './newMarks';
import { openFilms } from './openFilms';

/** What has another way elsewhere leaves its place on a narrow screen to the field for writing. */
const spare = { few: 'flex @max-[340px]:hidden', many: 'flex @max-[375px]:hidden', most: 'flex @max-[440px]:hidden' };

/**
 * The row at the lower edge of the room: own sound and microphone, writing, emojis, and the way to everything else.
 * Which buttons stand there depends on what people do in the room. One whose code is still on its way takes no second tap.
 */
export function BottomBar({ room }: { room: Room }) {
  const { info, roles, seats, waitList, pk } = room;
  const isLobby = info.kind.value === 'openStage';
  const hasFilms = isLobby && roles.isManager.value;
  const isRanked = isLobby && seats.spaceMode.value === MicSpaceMode.RANK_MODE;
  return (
    <footer class="flex min-h-15 shrink-0 flex-wrap items-center gap-2 px-4 pb-[env(safe-area-inset-bottom)] @max-[400px]:gap-1.5 @max-[375px]:px-3">
      <MicrophoneButton room={room} />
      <span class={seats.mine.value ? spare[hasFilms ? 'most' : isRanked || pk.running.value ? 'many' : 'few'] : 'flex'}>
        <SoundButton room={room} />
      </span>
      {room.game.isFullScreen.value || info.kind.value === 'webGame' ? (
        <NewsPill room={room} />
      ) : (
        <>
          <ChatPill room={room} />
          <span class="hidden sideways:flex">
            <CompactIconButton label={lookupMessage('channel_message')} class="size-9 bg-white/10" onPress={() => openChatSheet(room)}>
              <Picture name="assets/channel/channel_up_arrow_white.png" class="size-4" />
            </CompactIconButton>
          </span>
        </>
      )}
      {room.isClean.value && (
        <BarButton
          label={lookupMessage('channel_function_setting_clear_screen')}
          pressed
          picture="assets/channel/channel_more_function_clear_screen_ic_open.png"
          onPress={() => setCleanMode(room, false)}
        />
      )}
      {isRanked && (
        <BarButton
          label={lookupMessage('waiting_list')}
          picture="assets/channel/ic_36_room_micmode.webp"
          count={waitList.all.value.length}
          onPress={() => onQueueTapped(room)}
        />
      )}
      {/* Who wants calm has the way out of it in this place: there is none for both. */}
      {(seats.mine.value || isLobby) && !room.isClean.value && (
        <BarButton
          label={lookupMessage('control_emoji')}
          picture="assets/channel/ic_36_room_magic_emoji_black_new.png"
          onPress={room.input.showSeatEmojis}
        />
      )}
      {pk.running.value && (
        <span class={spare.many}>
          <BarButton
            label={lookupMessage('pk_mode_in_room_title')}
            picture="assets/channel/channel_battle_entrance_new.png"
            onPress={() => import('../pk/PkGivers').then(({ openPkContribution }) => void openPkContribution(room, 'left'))}
          />
        </span>
      )}
      <ChatsButton />
      <span data-hint="more" class="flex">
        <BarButton
          label={lookupMessage('more')}
          picture="assets/channel/ic_36_room_more.webp"
          isNew={hasNewTools(room)}
          onPress={() => import('./FunctionSheet').then(({ openRoomFunctionSheet }) => void openRoomFunctionSheet(room))}
        />
      </span>
      {hasFilms && (
        <span class={spare.many}>
          <BarButton
            label={lookupMessage('channel_video_btn_play_text')}
            picture="assets/channel/ic_36_room_YouTube.webp"
            onPress={() => openFilms(room)}
          />
        </span>
      )}
      <GiftButton room={room} />
    </footer>
  );
}
