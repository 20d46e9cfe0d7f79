import { computed, signal, untracked } from '@preact/signals';
import { watch } from '#core/scope';
import { gameIdOfCard } from '#features/profile/gameCards/gameCard';
import type { ChannelImMessageNotify } from '#proto/channel/room_events_pb';
import { ChannelType } from '#proto/core/enums_pb';
import type { Ground } from '../../ground/ground';
import { readHistory } from '../../ground/history';
import { createShows } from './shows';

const SHOWN_MS = 180_000;

type Needed = 'id' | 'info' | 'on' | 'scope' | 'seats' | 'whenHeard';

interface Told {
  text: string;
  /** The number of the message in which it was said */
  seq: bigint;
}

/**
 * What people on seats are called in the game outside, and the code to their team there. Both go with whoever told them;
 * the name also shows over the seat for a while.
 */
export function createGameIds({ id: channelId, info, on, scope, seats, whenHeard }: Pick<Ground, Needed>) {
  const shown = createShows<string>(scope);
  const ids = signal<ReadonlyMap<bigint, Told>>(new Map());
  const codes = signal<ReadonlyMap<bigint, Told>>(new Map());
  let game = info.tabId.peek();

  function forget(isGone: (uid: bigint, told?: Told) => boolean) {
    for (const uid of shown.all.peek().keys()) if (isGone(uid, ids.peek().get(uid))) shown.hide(uid);
    for (const all of [ids, codes]) {
      const left = [...all.peek()].filter(([uid, told]) => !isGone(uid, told));
      if (left.length < all.peek().size) all.value = new Map(left);
    }
  }
  function hear({ sender, message, seq }: ChannelImMessageNotify, at = Date.now()) {
    const { content } = message ?? {};
    const uid = sender?.uid ?? 0n;
    if (content?.case !== 'gameId' && content?.case !== 'teamCode') return;
    if (!seats.all.peek().some(({ micUid }) => micUid === uid)) return;
    const text = content.value.copyString;
    const all = content.case === 'gameId' ? ids : codes;
    all.value = new Map(all.peek()).set(uid, { text, seq });
    const left = Math.min(at + SHOWN_MS - Date.now(), SHOWN_MS);
    if (content.case === 'gameId' && left > 0) shown.show(uid, text, left);
  }
  const forgetDeleted = (deleted: readonly bigint[]) => forget((_, told) => told !== undefined && deleted.includes(told.seq));
  /** In another game people are called something else. */
  function changeGame(tabId: number) {
    forget(() => true);
    game = tabId;
  }
  on('channelImMessage', (push) => hear(push));
  on('channelImMessageDeleted', ({ seqs }) => forgetDeleted(seqs));
  on('channelBackground', ({ tabId }) => tabId && tabId !== game && changeGame(tabId));
  whenHeard(async () => {
    if (!info.has('outsideGame')) return;
    const [history] = await Promise.all([readHistory(channelId, scope.signal), seats.refresh()]);
    for (const { said, at, deleted, newGame } of history) {
      if (newGame) changeGame(newGame);
      if (deleted) forgetDeleted(deleted);
      if (said) hear(said, at);
    }
  });
  watch(scope, () => {
    const seated = new Set(seats.all.value.map(({ micUid }) => micUid));
    untracked(() => forget((uid) => !seated.has(uid)));
  });

  return {
    /** A tournament team needs them until its game is over, also of who has told it elsewhere. */
    idOf(uid: bigint): string | undefined {
      if (info.type !== ChannelType.COMPETITION) return shown.all.value.get(uid);
      const [card] = seats.all.value.find(({ micUid }) => micUid === uid)?.tagCollection ?? [];
      return ids.value.get(uid)?.text ?? (card && gameIdOfCard(card));
    },
    /** The same, however long ago they told it */
    lastIdOf: (uid: bigint) => ids.value.get(uid)?.text,
    /** The last that somebody on a seat told, to be typed into the game */
    teamCode: computed(
      () => [...codes.value.values()].reduce((last, told) => (told.seq > last.seq ? told : last), { text: '', seq: -1n }).text,
    ),
  };
}
