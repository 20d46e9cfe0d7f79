import { useSignalEffect } from '@preact/signals';
import type { OpenPage } from '#core/pages';
import { setScopedTimeout } from '#core/scope';
import { userSettingGetInt, userSettingSet } from '#core/store/userSettings';
import { ChannelAdminRole, MicMode } from '#proto/core/enums_pb';
import { showInTurn } from '#ui/overlay';
import type { Room } from '../room';

const AFTER_MS = 60_000;
const MOST = 3;
const COUNT = 'lobby_max_show_hint_dialog_count';
const LAST = 'lobby_last_show_hint_dialog';

/** Rooms for games are found by their game. */
const without: readonly MicMode[] = [MicMode.MINI_GAME_MODE, MicMode.HIGH_AUDIO_QUALITY_MODE];

/** Three times in all, and every other day at most. */
function isDue(): boolean {
  const last = userSettingGetInt(LAST);
  const next = new Date(last * 1000);
  next.setHours(48, 0, 0, 0);
  return userSettingGetInt(COUNT) < MOST && (!last || Date.now() > next.getTime());
}

/** Proposes to whoever owns the room to say what it is about. */
export function useTitleHint(room: Room, page: OpenPage): void {
  useSignalEffect(() => {
    const { roles, info } = room;
    const mayName = roles.isOwner.value || roles.mine.value === ChannelAdminRole.SUPER_ADMIN;
    if (!mayName || without.includes(info.micMode.value) || !isDue()) return undefined;
    const show = () =>
      showInTurn(async () => {
        if (page.scope.ended || !page.isOnTop.peek()) return;
        userSettingSet(COUNT, userSettingGetInt(COUNT) + 1);
        userSettingSet(LAST, Math.floor(Date.now() / 1000));
        await (await import('./TitleHintDialog')).showTitleHint(room, () => userSettingSet(COUNT, MOST)); // who has found it needs no hint
      });
    const rest = AFTER_MS - (Date.now() - room.joinedAt);
    return setScopedTimeout(page.scope, () => void show(), Math.max(rest, 0));
  });
}
