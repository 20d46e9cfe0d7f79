import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { openPage } from '#core/pages';
import { createScope } from '#core/scope';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { hasFloatingWindows } from '#platform/floatingWindow';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Chip } from '#ui/chips';
import { showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { SettingRow, SwitchRow } from '#ui/rows';
import { floatBall, isBallOn, switchBall } from './ball';
import { hasAnyUnread, keyOf, loadQuickChats, type QuickChat, soundOf } from './catalogue';
import { GameBoost } from './GameBoost';
import { createClipPlayer } from './playing';

/** What helps people who play a game elsewhere while they stay in the room. */
export const openGameTools = (room: Room): Promise<void> =>
  showSheet((sheet) => <GameTools room={room} onLeft={sheet.close} />, {
    name: 'game_tool',
    title: lookupMessage('channel_game_tool_entrance_title'),
    inRoom: true,
  });

function GameTools({ room, onLeft }: { room: Room; onLeft: () => void }) {
  const isOn = isBallOn.value;
  async function float() {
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

/** Two quick chats to listen to, heard by nobody else. */
function Trials() {
  const samples = useSignal<readonly QuickChat[]>([]);
  const [scope] = useState(() => createScope('quick chat samples'));
  const [player] = useState(() => createClipPlayer(new Audio(), scope));
  useEffect(() => {
    void loadQuickChats().then((loaded) => {
      samples.value = loaded?.default.filter(soundOf).slice(0, 2) ?? [];
    });
    return scope.end;
  }, []);
  return (
    <>
      <div class="flex gap-2">
        <Picture name="assets/channel/game_tool_img_1_en.webp" class="h-28 min-w-0 flex-1" />
        <Picture name="assets/channel/game_tool_img_2_en.webp" class="h-28 min-w-0 flex-1" />
      </div>
      {samples.value.length > 0 && (
        <div class="flex flex-wrap items-center gap-2">
          <span class="text-ink-quiet text-xs">{lookupMessage('channel_game_tool_voice_ball_quick_chat')}</span>
          {samples.value.map((item) => {
            const { voiceName, voiceUrl } = soundOf(item)!;
            const key = keyOf(item);
            const isPlaying = player.playing.value === key;
            return (
              <Chip
                key={key}
                look="accent"
                selected={isPlaying}
                icon={
                  <Picture
                    name={isPlaying ? 'assets/lottie/soundeffect/sound_wave/data.json' : 'assets/channel/play_on.webp'}
                    class="size-4"
                  />
                }
                onPress={() => (isPlaying ? player.stop() : void player.play({ id: key, address: voiceUrl }).catch(showRequestError))}
              >
                {voiceName}
              </Chip>
            );
          })}
        </div>
      )}
    </>
  );
}
