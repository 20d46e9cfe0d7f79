import { signal } from '@preact/signals';
import { watch } from '#core/scope';
import { gameIdOfCard } from '#features/profile/gameCards/gameCard';
import type { ChannelImMessageNotify } from '#proto/channel/room_events_pb';
import { ChannelType } from '#proto/core/enums_pb';
import type { Ground } from '../../ground';
import { readHistory } from '../../messages/history';
import { createShows } from './shows';

const SHOWN_MS = 180_000;

type Needed = 'id' | 'info' | 'on' | 'scope' | 'seats' | 'whenHeard';

/** What people on seats are called in the game outside: shown over the seat for a while after they told it in the chat. */
export function createGameIds({ id: channelId, info, on, scope, seats, whenHeard }: Pick<Ground, Needed>) {
  const ids = createShows<string>(scope);
  /** The last one that each has told, for as long as they sit */
  const known = signal<ReadonlyMap<bigint, string>>(new Map());
  const teamCode = signal('');
  /** The message in which each has told their name, and the one with the code */
  const toldIn = new Map<bigint, bigint>();
  let codeIn = 0n;

  function hear({ sender, message, seq }: ChannelImMessageNotify, at = Date.now()) {
    const uid = sender?.uid ?? 0n;
    const { content } = message ?? {};
    if (content?.case === 'teamCode') {
      teamCode.value = content.value.copyString;
      codeIn = seq;
    }
    if (content?.case !== 'gameId' || !seats.all.peek().some(({ micUid }) => micUid === uid)) return;
    toldIn.set(uid, seq);
    const left = Math.min(at + SHOWN_MS - Date.now(), SHOWN_MS);
    known.value = new Map(known.peek()).set(uid, content.value.copyString);
    if (left > 0) ids.show(uid, content.value.copyString, left);
  }
  function forget(deleted: readonly bigint[]) {
    if (deleted.includes(codeIn)) teamCode.value = '';
    const wasTold = (uid: bigint) => deleted.includes(toldIn.get(uid) ?? 0n);
    for (const uid of known.peek().keys()) if (wasTold(uid)) ids.hide(uid);
    known.value = new Map([...known.peek()].filter(([uid]) => !wasTold(uid)));
  }
  on('channelImMessage', (push) => hear(push));
  on('channelImMessageDeleted', ({ seqs }) => forget(seqs));
  whenHeard(async () => {
    if (!info.has('outsideGame')) return;
    const [history] = await Promise.all([readHistory(channelId, scope.signal), seats.refresh()]);
    for (const { said, at, deleted } of history) {
      if (deleted) forget(deleted);
      if (said) hear(said, at);
    }
  });
  watch(scope, () => {
    const seated = new Set(seats.all.value.map(({ micUid }) => micUid));
    for (const uid of ids.all.peek().keys()) if (!seated.has(uid)) ids.hide(uid);
    if ([...known.peek().keys()].some((uid) => !seated.has(uid))) {
      known.value = new Map([...known.peek()].filter(([uid]) => seated.has(uid)));
    }
  });

  let game = info.tabId.peek();
  watch(scope, () => {
    if (info.tabId.value === game) return;
    game = info.tabId.value; // in another game people are called something else
    for (const uid of ids.all.peek().keys()) ids.hide(uid);
    known.value = new Map();
    teamCode.value = '';
  });

  return {
    /** A tournament team needs them until its game is over, also of who has told it elsewhere. */
    idOf(uid: bigint): string | undefined {
      if (info.type !== ChannelType.COMPETITION) return ids.all.value.get(uid);
      const [card] = seats.all.value.find(({ micUid }) => micUid === uid)?.tagCollection ?? [];
      return known.value.get(uid) ?? (card && gameIdOfCard(card));
    },
    /** The same, however long ago they told it */
    lastIdOf: (uid: bigint) => known.value.get(uid),
    /** The last that somebody told, to be typed into the game */
    teamCode,
  };
}
