import type { ComponentChildren } from 'preact';
import { topPage } from '#core/pages';
import { setScopedTimeout, watch } from '#core/scope';
import type { HowOften } from '#core/store/howOften';
import { track } from '#core/tracking/track';
import { lookupMessage } from '#l10n';
import { showInTurn } from '#ui/overlay';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';
import type { Room } from '../room';

/** What hints point at: elements that carry `data-hint`. */
type Place = 'name' | 'more';
const placeOf = (place: Place) => document.querySelector(`[data-hint="${place}"]`);

const point = (place: Place, hint: ComponentChildren) =>
  new Promise<void>((onClose) => {
    const anchor = placeOf(place);
    if (anchor) showAnchoredPopup(anchor, hint, { onClose });
    else onClose();
  });
export const isInRoom = ({ scope }: Room) => !scope.ended && topPage.peek()?.name === 'channel_live';

const GAMES_AFTER_MS = 180_000;
const gamesOnce: HowOften = { key: 'channel_game_guide_shown', inAll: 1, ofDevice: true };

/** Tells that there are games to play here; also when the page around which a room plays asks for it. */
export function pointAtGames(room: Room): Promise<void> {
  const hint = (
    <span class="flex flex-col items-end gap-2">
      <span class="line-clamp-3">{lookupMessage('web_gam_more_guide_content')}</span>
      <button type="button" class="pressable touch-target rounded-full bg-deep px-4 py-1 font-semibold text-white text-xs">
        {lookupMessage('ok')}
      </button>
    </span>
  );
  const show = () => {
    track('show_game_entrance_guide', { room_id: Number(room.id) });
    return point('more', hint);
  };
  return showInTurn(show, { ...gamesOnce, when: () => isInRoom(room) && !room.game.set.peek() });
}

/** Whoever has stayed for a while is told. */
export const pointAtGamesLater = (room: Room): void => void setScopedTimeout(room.scope, () => void pointAtGames(room), GAMES_AFTER_MS);

const THEME_AFTER_MS = 8_000;
const themeDaily: HowOften = { key: 'channel_theme_tips_shown', nights: 1 };

/** Tells guests what the room is about: in the first room of the day, and whenever it changes while they are there. */
export function tellTheme(room: Room): void {
  const { info, roles, scope } = room;
  const known = info.topic.peek();
  watch(scope, () => {
    const theme = info.topic.value;
    if (!theme || info.has('players') || roles.isManager.value) return undefined;
    const hint = (
      <span class="flex max-h-70 w-58 flex-col gap-1">
        <b class="font-semibold">{lookupMessage('channel_topic_alert_title')}</b>
        <span dir="auto" class="min-h-0 overflow-y-auto whitespace-pre-wrap text-xs">
          {theme}
        </span>
      </span>
    );
    // It belongs to the first moments, however much else waits.
    const turn = {
      kind: 'news' as const,
      when: () => isInRoom(room) && info.topic.peek() === theme,
      ...(theme === known ? themeDaily : {}),
    };
    return setScopedTimeout(scope, () => void showInTurn(() => point('name', hint), turn), THEME_AFTER_MS);
  });
}
