import { useSignalEffect } from '@preact/signals';
import type { OpenPage } from '#core/pages';
import { setScopedTimeout } from '#core/scope';
import { type HowOften, isDue } from '#core/store/howOften';
import { userSettingSet } from '#core/store/userSettings';
import { ChannelAdminRole, MicMode } from '#proto/core/enums_pb';
import { showInTurn } from '#ui/overlay';
import type { Room } from '../room';

const AFTER_MS = 60_000;
const MOST = 3;
const COUNT = 'lobby_max_show_hint_dialog_count';
const howOften: HowOften = { key: 'lobby_last_show_hint_dialog', countKey: COUNT, nights: 2, inAll: MOST };

/** Rooms for games are found by their game. */
const without: readonly MicMode[] = [MicMode.MINI_GAME_MODE, MicMode.HIGH_AUDIO_QUALITY_MODE];

/** Proposes to whoever owns the room to say what it is about. */
export function useTitleHint(room: Room, page: OpenPage): void {
  useSignalEffect(() => {
    const { roles, info } = room;
    const mayName = roles.isOwner.value || roles.mine.value === ChannelAdminRole.SUPER_ADMIN;
    if (!mayName || without.includes(info.micMode.value) || !isDue(howOften)) return undefined;
    const isAlone = () => info.onlineCount.peek() < 2; // else there are guests to talk with
    const when = () => !page.scope.ended && page.isOnTop.peek() && isAlone();
    const show = async () => (await import('./TitleHintDialog')).showTitleHint(room, () => userSettingSet(COUNT, MOST)); // who has found it needs no hint
    const rest = AFTER_MS - (Date.now() - room.joinedAt);
    return setScopedTimeout(page.scope, () => void showInTurn(show, { ...howOften, when }), Math.max(rest, 0));
  });
}
