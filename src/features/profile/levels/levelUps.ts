import { signal, untracked } from '@preact/signals';
import { openPages, routeStackContains } from '#core/pages';
import { subscribePush } from '#core/push';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { type LevelEvent, LevelEventSchema, type UnlockPrize } from '#proto/profile/pushes_pb';

/** A level that somebody has come up to. */
export interface LevelUp {
  level: number;
  /** The level before; nothing when the level was handed down to them. */
  from?: number;
  medalUrl: string;
  prizes: readonly UnlockPrize[];
}

function readLevelUp({ event }: LevelEvent): LevelUp | undefined {
  if (event.case === 'levelUpgrade') {
    const { fromLevel: from, toLevel: level, medalUrl, prizeList: prizes } = event.value;
    return { level, from, medalUrl, prizes };
  }
  if (event.case === 'inheritWealthLevel') {
    const { level, medalUrl, prizeList: prizes } = event.value;
    return { level, medalUrl, prizes };
  }
  return undefined;
}

export const DIALOG = 'userLevelFloat';
const isInRoom = () => routeStackContains('channel_live');
const isShown = () => openPages.peek().some(({ name }) => name === DIALOG);

/**
 * Congratulates the signed-in person on a new level: at once, or in a room with a short notice first and the rest when
 * they have left it, be it days later.
 */
export async function keepLevelUps(session: Scope): Promise<void> {
  const key = `_user_level_cache_key_uid_${currentUserId.peek()}`;
  const waiting = signal<LevelEvent | undefined>(undefined);
  subscribePush(
    LevelEventSchema,
    (event) => {
      const levelUp = readLevelUp(event);
      if (!levelUp || isShown()) return;
      waiting.value = event;
      if (!isInRoom()) return;
      void kept.then((box) => waiting.peek() === event && box.set(key, event));
      void import('./levelUpViews').then(({ showLevelUpToast }) => session.ended || showLevelUpToast(levelUp));
    },
    session,
  );
  const kept = openBox('user_level_cache_box', LevelEventSchema);
  const box = await kept;
  if (session.ended) return;
  waiting.value ??= box.get(key);
  watch(session, () => {
    const levelUp = waiting.value && readLevelUp(waiting.value);
    if (!levelUp || isInRoom()) return;
    untracked(() => {
      waiting.value = undefined;
      void box.remove(key);
      void import('./levelUpViews').then(({ showLevelUp }) => session.ended || showLevelUp(levelUp));
    });
  });
}
