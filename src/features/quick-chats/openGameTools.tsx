/*
 * Offers the ball and the game boost in a sheet over the room. What lies between the switch and
 * the boost follows isBallOn: when on, the quick chat settings and, where the browser can float
 * windows, a button to show the ball; when off, pictures and sample chats to try.
 */
import { openPage } from '#core/pages';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { hasFloatingWindows } from '#platform/floatingWindow';
import { SettingRow, SwitchRow } from '#ui/lists/rows';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { floatBall, isBallOn, switchBall } from './ball';
import { hasAnyUnread } from './catalogue';
import { GameBoost } from './GameBoost';
import { SampleChats } from './SampleChats';

/** What helps people who play a game elsewhere while they stay in the room. */
export const openGameTools = (room: Room): Promise<void> =>
  showSheet((sheet) => <GameTools room={room} onLeft={sheet.close} />, {
    name: 'game_tool',
    title: lookupMessage('channel_game_tool_entrance_title'),
    inRoom: true,
  });

function GameTools({ room, onLeft }: { room: Room; onLeft: () => void }) {
  // Read through value, so the sheet renders anew when the setting changes, here or elsewhere.
  // Switching off asks first, and until that is confirmed this stays true and the rows for a ball
  // that is on remain.
  const isOn = isBallOn.value;
  // Brings the ball back after its window was closed, since closing the window leaves the setting
  // on.
  async function float() {
    // Comes first, while the tap is recent enough for the browser to open a window. It returns
    // quietly when the ball floats already or the room has ended, and logs a failed opening
    // instead of throwing, so the sheet closes in these cases too.
    await floatBall(room);
    onLeft();
  }
  return (
    <div class="flex flex-col gap-4 px-4 pb-6">
      <div class="rounded-card bg-white/5">
        <SwitchRow
          title={lookupMessage('channel_game_tool_voice_ball_title')}
          caption={
            <>
              {lookupMessage('channel_game_tool_voice_ball_desc')}{' '}
              <button
                type="button"
                class="touch-target font-semibold text-accent"
                onClick={() => void openPage('mySettingFloatBall', { from_function: 'game_tool', switchFloatBall: false })}
              >
                {lookupMessage('more')}
              </button>
            </>
          }
          checked={isOn}
          onChange={(on) => switchBall(on, room)}
        />
        {isOn && (
          <SettingRow
            title={lookupMessage('channel_game_tool_voice_ball_quick_chat_setting')}
            dot={hasAnyUnread()}
            onTap={() => openPage('quickChatSetting', { from_function: 'voice_ball_setting' })}
          />
        )}
      </div>
      {isOn ? (
        hasFloatingWindows && <CapsuleButton onPress={float}>{lookupMessage('float_ball_show_ball_title')}</CapsuleButton>
      ) : (
        <Trials />
      )}
      <GameBoost room={room} />
    </div>
  );
}

/**
 * Needs no room, as it only shows what the ball offers. The two pictures share the width equally.
 */
const Trials = () => (
  <>
    <div class="flex gap-2">
      <Picture name="assets/channel/game_tool_img_1_en.webp" class="h-28 min-w-0 flex-1" />
      <Picture name="assets/channel/game_tool_img_2_en.webp" class="h-28 min-w-0 flex-1" />
    </div>
    <SampleChats title="channel_game_tool_voice_ball_quick_chat" />
  </>
);
