import { useSignalEffect } from '@preact/signals';
import type { OpenPage } from '#core/pages';
import { setScopedTimeout } from '#core/scope';
import { type HowOften, isDue } from '#core/store/howOften';
import { userSettingSet } from '#core/store/userSettings';
import { showInTurn } from '#ui/overlay';
import type { Room } from '../room';

const AFTER_MS = 60_000;
const MOST = 3;
const COUNT = 'lobby_max_show_hint_dialog_count';
const howOften: HowOften = { key: 'lobby_last_show_hint_dialog', countKey: COUNT, nights: 2, inAll: MOST };

/** Proposes to those who speak for the room to say what it is about. Where people come to play, it is found by its game. */
export function useTitleHint(room: Room, page: OpenPage): void {
  useSignalEffect(() => {
    const { roles, info } = room;
    if (!roles.isHead.value || info.has('players') || !isDue(howOften)) return undefined;
    const isAlone = () => info.onlineCount.peek() < 2; // else there are guests to talk with
    const when = () => !page.scope.ended && page.isOnTop.peek() && isAlone();
    const show = async () => (await import('./TitleHintDialog')).showTitleHint(room, () => userSettingSet(COUNT, MOST)); // who has found it needs no hint
    const rest = AFTER_MS - (Date.now() - room.joinedAt);
    return setScopedTimeout(page.scope, () => void showInTurn(show, { ...howOften, as: 'roomTitle', when }), Math.max(rest, 0));
  });
}
