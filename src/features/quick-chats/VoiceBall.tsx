/*
 * Shows a room as a small panel: the people on seats, the microphone, the team code, volumes,
 * quick chats and, if wanted, the latest messages. The room's state isn't copied; the parts read
 * the room's signals and call its methods, so the panel follows changes made elsewhere. It may be
 * drawn in a window other than the app's own. For that reason going on to a page first brings the
 * app's window forward, and copying and photographing start from the document that the panel
 * stands in.
 */
import { useSignal } from '@preact/signals';
import { useRef } from 'preact/hooks';
import { openPage } from '#core/pages';
import { keptSignal } from '#core/store/keptSignal';
import { UserAvatar } from '#features/people/UserAvatar';
import { gameIdOfCard } from '#features/profile/gameCards/gameCard';
import { openRoomByLink } from '#features/room';
import { MessageCard } from '#features/room/messages/MessageCard';
import type { Room } from '#features/room/room';
import { SpeakingRings } from '#features/room-media/SpeakingRings';
import { VolumeRow } from '#features/room-media/VolumeSheet';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { writeClipboard } from '#platform/clipboard';
import { canPhotographScreens, photographScreen } from '#platform/screenPicture';
import { GameType } from '#proto/channel/joining_pb';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import { SwitchRow } from '#ui/lists/rows';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { QuickChatGrid } from './QuickChatGrid';
import { QuickChatNow } from './QuickChatNow';

interface VoiceBallProps {
  room: Room;
  /** Called when the person goes on to a page of the app. */
  onLeft?: () => void;
}

/** A room in small, for people who look at a game: who speaks, the own microphone, volumes, quick chats. */
export function VoiceBall({ room, onLeft = () => {} }: VoiceBallProps) {
  const { seats, sound, microphone, info } = room;
  // Leaves out seats whose micUid is 0n, so the uid can serve as the key of a person in the list.
  const seated = seats.all.value.filter(({ micUid }) => micUid > 0n);
  // The button's look follows whether the microphone is open, while a tap flips the person's own
  // mute, which is a separate signal.
  const isOff = !microphone.isOpen.value;
  const teamCode = room.gameIds.teamCode.value;
  // Leads to the window in which the panel is drawn. The global `window` stays the app's own, even
  // when the panel stands in another one.
  const own = useRef<HTMLDivElement>(null);
  const toRoom = () => {
    // The caller is told first, then the app's window comes forward, and only then does the room
    // open in it.
    onLeft();
    window.focus(); // also from the window that stays on top of the app's own
    void openRoomByLink(room.id);
  };
  // The microphone button, the sliders for the own voice and the quick chat grid need a seat. The
  // own voice goes down to 10 at the least, the room's volume to 0. The button that sends a screen
  // picture asks for something else: that the platform can take one, that the chat is open to this
  // person, and that it may show pictures.
  return (
    <div ref={own} class="in-room flex min-h-full flex-col gap-4 bg-surface px-4 py-3 text-ink">
      <div class="flex items-center gap-3">
        <button type="button" class="pressable min-w-0 flex-1 truncate text-start font-semibold text-sm" onClick={toRoom}>
          <bdi class="own-end">{info.name.value}</bdi>
        </button>
        {seats.mine.value && (
          <CompactIconButton
            label={lookupMessage('channel_voice_setting_microphone_volume')}
            pressed={!isOff}
            onPress={() => void microphone.setSelfMute(!microphone.isSelfMuted.peek())}
          >
            <Picture
              name={isOff ? 'assets/channel/channel_live_bottom_mic_off_new.png' : 'assets/channel/channel_live_bottom_mic_on_new.png'}
              class="size-9"
            />
          </CompactIconButton>
        )}
      </div>
      <ul class="flex flex-wrap gap-3">
        {seated.map((seat) => (
          <Person key={String(seat.micUid)} room={room} seat={seat} />
        ))}
      </ul>
      {teamCode && (
        <p class="flex items-center gap-2 text-ink-quiet text-xs">
          {lookupMessage('team_game_team_code_title_for_msg')}
          <TextToCopy key={teamCode} text={teamCode} told={joinHints[info.game.value]} />
        </p>
      )}
      <QuickChatNow room={room} />
      <div class="rounded-card bg-white/5">
        <VolumeRow title="channel_voice_setting_room_volume" value={sound.volume.value} min={0} onChange={sound.setVolume} />
        {seats.mine.value && sound.ownVoice && (
          <>
            <VolumeRow
              title="channel_voice_setting_microphone_volume"
              value={sound.ownVoice.volume.value}
              min={10}
              onChange={sound.ownVoice.setVolume}
            />
            <SwitchRow
              title={lookupMessage('channel_room_microphone_volume_gain')}
              checked={sound.ownVoice.isBoosted.value}
              onChange={sound.ownVoice.setBoosted}
            />
          </>
        )}
      </div>
      {seats.mine.value && <QuickChatGrid quickChats={room.quickChats} fromBall />}
      <Messages room={room} />
      {canPhotographScreens() && room.chat.isOpenToMe.value && room.chat.mayShowPictures.value && (
        <CapsuleButton
          look="quiet"
          size="medium"
          icon={<Picture name="assets/im/dark/im_picture_nor_white.webp" class="size-5" />}
          onPress={() => sendScreen(room, own.current?.ownerDocument.defaultView ?? window)}
        >
          {lookupMessage('channel_screenshot_send')}
        </CapsuleButton>
      )}
      <CapsuleButton
        look="quiet"
        size="medium"
        onPress={() => {
          // The same order as in toRoom, with the settings page as the goal.
          onLeft();
          window.focus();
          void openPage('quickChatSetting', { from_function: 'voice_ball_menu', isForeground: true });
        }}
      >
        {lookupMessage('channel_game_tool_voice_ball_quick_chat_setting')}
      </CapsuleButton>
    </div>
  );
}

/**
 * Off until the person switches it on. It is one signal for the whole module, so the choice holds
 * for whichever room the panel shows.
 */
const arePassing = keptSignal('bullet_screen_is_open', false);
/**
 * Lines without a sender are dropped before the cut, so they don't use up a place: of A, B, one
 * without a sender, and C, the list shows A, B and C, where cutting first would leave only B and
 * C.
 */
const SHOWN = 3;

/** What is written in the room, for who looks at a game and wants to read along. */
const Messages = ({ room }: { room: Room }) => (
  <section class="rounded-card bg-white/5">
    <SwitchRow
      title={lookupMessage('channel_message')}
      checked={arePassing.value}
      onChange={(on) => {
        arePassing.value = on;
      }}
    />
    {arePassing.value && (
      <ol aria-live="off" aria-label={lookupMessage('channel_message')} class="flex flex-col gap-2 px-3 pb-3">
        {room.chat.lines.value
          .filter(({ sender }) => sender)
          .slice(-SHOWN)
          .map((line) => (
            <MessageCard key={line.key} room={room} line={line} />
          ))}
      </ol>
    )}
  </section>
);

/** Shows the team what the person sees in the game. */
async function sendScreen(room: Room, view: Window): Promise<void> {
  // Receives the panel's own window from the button, with the app's window as the fallback when
  // the panel's element has none.
  const picture = await photographScreen(view);
  // Without a picture nothing is sent to the chat.
  if (picture) await room.chat.sendPicture(picture, 'game_orc_message_title');
}

/** Where a copied code leads on */
const joinHints: { readonly [Game in GameType]?: PlainMessageKey } = {
  [GameType.GAME_FREE_FIRE]: 'float_ball_copy_ff_team_code_success_tips',
  [GameType.GAME_PUBG]: 'float_ball_copy_pubg_team_code_success_tips',
};

/** What has to be typed into the game, copied with a tap */
function TextToCopy({ text, told }: { text: string; told?: PlainMessageKey | undefined }) {
  // Doesn't go back to false, so the check mark, and the hint where there is one, stay for as long
  // as the element lives. Both callers therefore use the text as the key: a new code or id gets a
  // fresh button that isn't marked as copied. Without a hint, the text itself stays on view beside
  // the check mark.
  const isCopied = useSignal(false);
  return (
    <button
      type="button"
      class="pressable touch-target flex max-w-full items-center gap-0.5 rounded-chip bg-white/10 px-1 text-2xs text-accent"
      onClick={async ({ currentTarget }) => {
        // The document is taken from the pressed button, because the panel may stand in a second
        // window with a document of its own.
        await writeClipboard(text, currentTarget.ownerDocument);
        // Set only after the write has finished, so a write that rejects leaves the button
        // unmarked.
        isCopied.value = true;
      }}
    >
      <span class="truncate">{isCopied.value && told ? lookupMessage(told) : text}</span>
      <Picture
        name={isCopied.value ? 'assets/channel/ic_quick_chat_check.webp' : 'assets/channel/ic_16_copy.webp'}
        class="size-3 shrink-0"
      />
    </button>
  );
}

/** Who sits there, and what they are called in the game, to be copied with a tap. */
function Person({ room, seat: { micUid: uid, userInfo, tagCollection } }: { room: Room; seat: MicSpace }) {
  // The id that the room last knew for this person goes first. Only when that is null or undefined
  // does the first card in their tag collection count, and an empty collection gives no id, so the
  // copy button is left out.
  const id = room.gameIds.lastIdOf(uid) ?? (tagCollection[0] && gameIdOfCard(tagCollection[0]));
  const name = userInfo?.nickname ?? '';
  return (
    <li class="flex w-14 flex-col items-center gap-1 text-2xs">
      <span class="relative block size-10">
        <SpeakingRings level={room.sound.levelOf(uid)} class="text-accent" />
        <UserAvatar uid={uid} url={undefined} size={40} />
      </span>
      <bdi class="w-full truncate text-center">{name}</bdi>
      {id && <TextToCopy key={id} text={id} />}
    </li>
  );
}
