/*
 * Shows a hint for five seconds when a sent text contains one of teamUpWords, and keeps the time
 * of the last showing in the user settings, under a key for each conversation.
 */
import { type ReadonlySignal, signal } from '@preact/signals';
import { type Scope, setScopedTimeout } from '#core/scope';
import { userSettingGetInt, userSettingSet } from '#core/store/userSettings';
import { teamUpWords } from './teamUpWords';

const SHOWN_FOR = 5_000;
const HOUR = 3_600_000;

/** A hint at the game rooms for people who write about playing together, once an hour in each conversation. */
export function createTeamUpTip(sessionId: string, scope: Scope) {
  const key = `team_up_guild_time_storage_container_${sessionId}`;
  const isShown = signal(false);
  let stopTimer = () => {};

  function hide() {
    stopTimer();
    isShown.value = false;
  }
  return {
    isShown: isShown as ReadonlySignal<boolean>,
    hide,
    checkTeamUpWords(sent: string) {
      // Cuts at whatever isn't a to z, so "Team-up 2" gives "team", "up" and two empty pieces.
      const words = sent.toLowerCase().split(/[^a-z]/);
      if (Date.now() - userSettingGetInt(key) <= HOUR || !words.some((word) => teamUpWords.has(word))) return;
      userSettingSet(key, Date.now());
      stopTimer();
      isShown.value = true;
      // The timer belongs to the scope, and a new showing stops the old one first.
      stopTimer = setScopedTimeout(scope, hide, SHOWN_FOR);
    },
  };
}
