import { create } from '@bufbuild/protobuf';
import type { ReadonlySignal } from '@preact/signals';
import { aboutPeople } from '#core/aboutPeople';
import { unaryCall } from '#core/rpc';
import { type TagCollection, TagCollectionSchema } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';

interface Rank {
  /** With nothing else on it than what they have reached */
  card: TagCollection;
  /** The service has read it from their own screen. */
  isProven: boolean;
}

const games = new Map<string, ReturnType<typeof aboutPeople<Rank>>>();

/** Somebody's rank in a game; for lists of people. */
export function rankIn(gameId: string, uid: bigint): ReadonlySignal<Rank | undefined> {
  let ranks = games.get(gameId);
  if (!ranks) {
    ranks = aboutPeople<Rank>(`ranks in ${gameId}`, {
      async load(uids) {
        const request = { uids: [...uids], tagCollectionId: gameId };
        const { userRank } = await unaryCall(Profile.method.batchGetUserSpecificSection, request, { silent: true });
        return new Map(
          Object.entries(userRank).flatMap(([uid, { section, isIdentified: isProven }]) => {
            const card = create(TagCollectionSchema, { id: gameId, sections: Object.values(section) });
            return section[gameId] ? [[BigInt(uid), { card, isProven }] as const] : [];
          }),
        );
      },
      freshMs: 600_000,
    });
    games.set(gameId, ranks);
  }
  return ranks.of(uid);
}
