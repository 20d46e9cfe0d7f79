/*
 * Collects incoming praise per sender in a map and shows it in one sheet. The first push queues
 * the sheet; later ones add to the signal that the sheet was given.
 */
import { signal } from '@preact/signals';
import { subscribePush } from '#core/push';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { checkRelation } from '#features/contacts';
import { refreshPraises } from '#features/people/praises';
import { FriendshipPushMessageSchema } from '#proto/friendship/friendship_pb';
import { showInTurn } from '#ui/overlay';

/** Who has praised the person, and with how many phrases */
export type Praisers = ReadonlyMap<bigint, { nickname: string; count: number }>;

/** Tells the person who liked playing with them, also when they have left the room since. */
export function tellOfPraise(scope: Scope): void {
  const praisers = signal<Praisers>(new Map());

  async function show() {
    const { showReceivedPraise } = await import('./ReceivedPraise');
    await showReceivedPraise(praisers);
    // An empty map is what lets the next push queue a sheet again.
    praisers.value = new Map();
  }

  subscribePush(
    FriendshipPushMessageSchema,
    async ({ event }) => {
      if (event.case !== 'newComment') return;
      const { fromUid, comment } = event.value;
      refreshPraises(currentUserId.peek());
      const contact = await checkRelation(fromUid, 'on_mic_comment');
      // Read after the await, so praise that came in meanwhile is kept.
      const known = praisers.peek();
      // Counts add up per sender: two phrases and later one more make 3.
      const count = (known.get(fromUid)?.count ?? 0) + Object.keys(comment).length;
      praisers.value = new Map(known).set(fromUid, { nickname: contact?.nickname ?? '', count });
      // `known` is the map from before this push, so its size is 0 for the first praiser alone.
      if (!known.size) void showInTurn(show, { kind: 'news' });
    },
    scope,
  );
}
