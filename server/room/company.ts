/*
 * Tells somebody what they share with another person: time on seats, a game, an interest. The time
 * builds up in seat_company, where noteCompany adds a stretch whenever one of the two leaves, and
 * reasonsOf reads it back through minutesTogether. noteCompany has to run while the leaving person
 * still has their seat, since it takes both starting times from there.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { TagCollectionSchema } from '#proto/core/tags/tags_pb';
import type { LocalizedStringSchema } from '#proto/core/text_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { tagCollectionsOf } from '#server/profile/tags';

const MINUTE = 60;
/** Less isn't worth a word. */
const LEAST_MINUTES = 10;

/** Somebody is about to leave their seat: notes how long they have shared the seats with each who stays. */
export function noteCompany({ database, now }: Service, uid: bigint): void {
  // The shared time starts when the later of the two sat down: from 1000 and 1600 until 2200 makes
  // 600 seconds. The smaller uid goes first, so a pair has one row whoever leaves, and another
  // stretch is added to it.
  database.run(
    `INSERT INTO seat_company (uid, other, seconds)
     SELECT min(their.uid, ?1), max(their.uid, ?1), ?2 - max(their.since, own.since)
     FROM seat AS own JOIN seat AS their USING (room_id)
     WHERE own.uid = ?1 AND their.uid <> ?1 AND max(their.since, own.since) < ?2
     ON CONFLICT DO UPDATE SET seconds = seconds + excluded.seconds`,
    [uid, Math.floor(now() / 1000)],
  );
}

/**
 * Takes the two in either order. A stretch that still goes on isn't in it, and parts of a minute
 * remain: 90 seconds give 1.5.
 */
export const minutesTogether = ({ database }: Service, one: bigint, other: bigint): number =>
  Number(
    database.get<{ seconds: bigint }>('SELECT seconds FROM seat_company WHERE uid = min(?1, ?2) AND other = max(?1, ?2)', [one, other])
      ?.seconds ?? 0n,
  ) / MINUTE;

const interestsOf = (personality: MessageInitShape<typeof TagCollectionSchema> | undefined) =>
  personality?.sections?.find(({ id }) => id === 'interests')?.tagsSelectorInput?.tags?.filter(({ selected }) => selected) ?? [];

/** What two people have in common, the closest first. */
function reasonsOf(service: Service, me: bigint, uid: bigint, language: string): MessageInitShape<typeof LocalizedStringSchema>[] {
  if (me === uid) return [];
  const say = (text: string, what: string | number) => ({ value: named(text, language).replace('{n}', String(what)) });
  // Only the ids of one's own tags are compared, so just the other's are asked for in the reader's
  // language.
  const [mine, theirs] = [tagCollectionsOf(service, me), tagCollectionsOf(service, uid, language)];
  const minutes = Math.floor(minutesTogether(service, me, uid));
  const game = theirs.gameTags.find(({ id }) => mine.gameTags.some((own) => own.id === id))?.localizedName;
  const likes = new Set(interestsOf(mine.personalityTag).map(({ id }) => id));
  const interest = interestsOf(theirs.personalityTag).find(({ id }) => likes.has(id))?.localizedName;
  // At most one line of each kind: 9 minutes give none, 119 give '119 min', and 150 give '2 h', as
  // hours are rounded down.
  return [
    ...(minutes >= LEAST_MINUTES
      ? [minutes < 2 * 60 ? say('Talked together: {n} min', minutes) : say('Talked together: {n} h', Math.floor(minutes / 60))]
      : []),
    ...(game ? [say('You both play {n}', game)] : []),
    ...(interest ? [say('You both like {n}', interest)] : []),
  ];
}

export function routes(router: Router, service: Service) {
  router.rpc(Friendship.method.getPeerRecommendReason, ({ peerUid }, context) => ({
    recommendReason: reasonsOf(service, callerOf(context), peerUid, languageOf(context)).map((reason) => ({ reason, shortReason: reason })),
  }));
}
