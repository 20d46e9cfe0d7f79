import { preferenceStore } from '#core/store/settings';
import { lookupMessage } from '#l10n';
import { offerToCalendar } from '#platform/calendar';
import { showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import type { Invitation } from './invitation';

const addedKey = (gameId: string) => `championship_cal_event_${gameId}`;
const refusedKey = 'championship_cal_event_permission_date';
const GAME_MS = 40 * 60_000;
const REMINDER_MINUTES = 10;

const dayText = (day: Date) => `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`;

/** Offers to put a game into the phone's calendar: once for each game, and not again on a day when it was refused. */
export async function remindOfGame({ gameId, gameTime }: Pick<Invitation, 'gameId' | 'gameTime'>): Promise<void> {
  const today = dayText(new Date());
  if (preferenceStore.get(addedKey(gameId), false) || preferenceStore.get(refusedKey, '') === today) return;
  const wanted = await showTwoButtonDialog({
    title: lookupMessage('championship_cal_event_request_permission'),
    confirmLabel: lookupMessage('championship_cal_event_request_permission_positive'),
  });
  if (!wanted) return preferenceStore.set(refusedKey, today);
  offerToCalendar({
    id: `championship-${gameId}`,
    title: lookupMessage('championship_cal_event_title'),
    description: lookupMessage('championship_cal_event_description', { reminder: REMINDER_MINUTES }),
    start: gameTime,
    end: new Date(gameTime.getTime() + GAME_MS),
    reminderMinutes: REMINDER_MINUTES,
  });
  preferenceStore.set(addedKey(gameId), true);
  showLocalizedToast('championship_cal_event_add_success_first_round');
}
