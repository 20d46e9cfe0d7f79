import { create } from '@bufbuild/protobuf';
import type { ReadonlySignal } from '@preact/signals';
import { aboutPeople } from '#core/aboutPeople';
import { unaryCall } from '#core/rpc';
import { type TagCollection, TagCollectionSchema } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';

const games = new Map<string, ReturnType<typeof aboutPeople<TagCollection>>>();

/** A card with somebody's rank in a game alone; for lists of people. */
export function rankIn(gameId: string, uid: bigint): ReadonlySignal<TagCollection | undefined> {
  let ranks = games.get(gameId);
  if (!ranks) {
    ranks = aboutPeople<TagCollection>(`ranks in ${gameId}`, {
      async load(uids) {
        const request = { uids: [...uids], tagCollectionId: gameId };
        const { userRank } = await unaryCall(Profile.method.batchGetUserSpecificSection, request, { silent: true });
        return new Map(
          Object.entries(userRank).flatMap(([uid, { section }]) => {
            const rank = section[gameId];
            return rank ? [[BigInt(uid), create(TagCollectionSchema, { id: gameId, sections: [rank] })] as const] : [];
          }),
        );
      },
      freshMs: 600_000,
    });
    games.set(gameId, ranks);
  }
  return ranks.of(uid);
}
