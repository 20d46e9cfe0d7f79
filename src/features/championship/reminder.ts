/*
 * Asks whether a game should go into the calendar and adds it on a yes. Two memories keep it from
 * asking again: a mark for each game, cleared only after a yes, and a count for today, set by a
 * refusal.
 */
import { correctedNow } from '#core/serverClock';
import { createNewMark } from '#core/store/newMark';
import { preferenceStore } from '#core/store/settings';
import { setTimesToday, timesToday } from '#core/store/today';
import { lookupMessage } from '#l10n';
import { offerToCalendar } from '#platform/calendar';
import { showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import type { Invitation } from './joining/invitation';

const refusedKey = 'championship_cal_event_permission_date';
const GAME_MS = 40 * 60_000;
const REMINDER_MINUTES = 10;

/** Offers to put a game into the phone's calendar: once for each game, and not again on a day when it was refused. */
export async function remindOfGame({ gameId, gameTime }: Pick<Invitation, 'gameId' | 'gameTime'>): Promise<void> {
  const mark = createNewMark(`championship_cal_event_${gameId}`, { ofDevice: true });
  const isNear = gameTime.getTime() < correctedNow() + REMINDER_MINUTES * 60_000; // it would come too late
  // For a game at 12:00 the offer can be made up to and including 11:50. The refusal isn't tied to
  // a game, so one refusal silences the offers for all other games of that day.
  if (isNear || !mark.isDue() || timesToday(refusedKey, preferenceStore)) return;
  const wanted = await showTwoButtonDialog({
    title: lookupMessage('championship_cal_event_request_permission'),
    confirmLabel: lookupMessage('championship_cal_event_request_permission_positive'),
  });
  // The game's own mark stays due here, so the same game can be offered again on another day.
  if (!wanted) return setTimesToday(refusedKey, 1, preferenceStore);
  offerToCalendar({
    id: `championship-${gameId}`,
    title: lookupMessage('championship_cal_event_title'),
    description: lookupMessage('championship_cal_event_description', { reminder: REMINDER_MINUTES }),
    start: gameTime,
    end: new Date(gameTime.getTime() + GAME_MS),
    reminderMinutes: REMINDER_MINUTES,
  });
  mark.clear();
  showLocalizedToast('championship_cal_event_add_success_first_round');
}
