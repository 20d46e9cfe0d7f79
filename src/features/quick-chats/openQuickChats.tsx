import { openPage } from '#core/pages';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { RedDot } from '#ui/tell/badges';
import { hasAnyUnread } from './catalogue';
import { QuickChatGrid } from './QuickChatGrid';
import { QuickChatNow } from './QuickChatNow';

/** Offers the short sounds and pictures that a person on a seat can let the room hear and see. */
export const openQuickChats = (room: Room): Promise<void> =>
  showSheet(
    () => (
      <div class="flex flex-col gap-4 px-4 pb-6">
        <QuickChatNow room={room} />
        <QuickChatGrid quickChats={room.quickChats} />
        <CapsuleButton
          look="quiet"
          size="medium"
          onPress={() => void openPage('quickChatSetting', { from_function: 'voice_ball_setting' })}
        >
          <span class="flex items-center gap-1">
            {lookupMessage('channel_game_tool_voice_ball_quick_chat_setting')}
            {hasAnyUnread() && <RedDot />}
          </span>
        </CapsuleButton>
      </div>
    ),
    { name: 'quick_sounds', inRoom: true, dimmed: false, title: lookupMessage('quick_chat_setting_page_title') },
  );
