import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { TagCollectionType } from '#proto/core/enums_pb';
import { WellKnownType } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';
import type { SectionMapSchema } from '#proto/profile/screenshots_pb';
import { GetTagsConfigRequestType } from '#proto/profile/tags_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { allowed, type Chosen, withChosen } from './chosenTags';
import { provenRecordOf, recordSection } from './gameRecords';
import { collections } from './tagCollections';

const GAMES_PER_PERSON = 10;

const typeFor = (asked: GetTagsConfigRequestType) => {
  if (asked === GetTagsConfigRequestType.PERSONALITY) return TagCollectionType.PERSONALITY;
  return asked === GetTagsConfigRequestType.USER_OTHER ? TagCollectionType.USER_OTHER : TagCollectionType.GAME;
};

function collectionOf(id: string) {
  const collection = collections.find((known) => known.id === id);
  if (!collection) throw refusal(Code.NotFound, 'TAGS_NOT_FOUND', 'There are no such tags');
  return collection;
}

interface Row {
  collection: string;
  chosen: string;
  record: string | null;
}

/** A game card as others see it: what its owner says, and what they have reached. */
const cardOf = ({ collection, chosen, record }: Row, language?: string) =>
  withChosen(collectionOf(collection), JSON.parse(chosen), language, record ? [recordSection(JSON.parse(record))] : []);

/** All that a person tells about themselves by tags: their games, personality, and times to play. */
export function tagCollectionsOf({ database }: Service, uid: bigint, language?: string) {
  const rows = database.all<Row>('SELECT collection, chosen, record FROM person_tags WHERE uid = ? ORDER BY rowid', [uid]);
  const own = rows.map((row) => cardOf(row, language));
  const ofType = (type: TagCollectionType) => own.filter((collection) => collection.type === type);
  return {
    gameTags: ofType(TagCollectionType.GAME),
    personalityTag: ofType(TagCollectionType.PERSONALITY)[0],
    userOtherTags: ofType(TagCollectionType.USER_OTHER)[0],
  };
}

/** The game that has ranks, and whose screenshots are read. */
export const RANKED_GAME = 'mobile_legends';

/** Where somebody stands in the game that has ranks: the lowest has place 0, and -1 is for who hasn't said. */
export function standingOf(service: Service, uid: bigint) {
  const game = tagCollectionsOf(service, uid).gameTags.find(({ id }) => id === RANKED_GAME);
  const ranks = game?.sections?.find(({ id }) => id === 'rank')?.tagsSelectorInput?.tags ?? [];
  const place = ranks.findIndex(({ selected }) => selected);
  return { rank: ranks[place]?.id, place };
}

/** A rank that is changed by hand is no longer the one that was read from the game; without a rank, all of that is forgotten. */
export function saveTags({ database }: Service, uid: bigint, collectionId: string, chosen: Chosen): void {
  const kept = JSON.stringify(allowed(collectionOf(collectionId), chosen));
  database.run(
    `INSERT INTO person_tags (uid, collection, chosen) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET chosen = ?3,
       record = CASE WHEN ?3 ->> '$.rank[0]' IS NULL THEN NULL WHEN ?3 ->> '$.rank[0]' IS chosen ->> '$.rank[0]' THEN record
         ELSE json_set(record, '$.isUnproven', json('true')) END`,
    [uid, collectionId, kept],
  );
}

/** What somebody has told about themselves in one collection */
export function chosenIn({ database }: Service, uid: bigint, collectionId: string): Chosen {
  const row = database.get<{ chosen: string }>('SELECT chosen FROM person_tags WHERE uid = ? AND collection = ?', [uid, collectionId]);
  return row ? JSON.parse(row.chosen) : {};
}

export const forgetRecord = ({ database }: Service, uid: bigint, collectionId: string): void =>
  void database.run('UPDATE person_tags SET record = NULL WHERE uid = ? AND collection = ?', [uid, collectionId]);

const MOST_ASKED = 100;

/** One of somebody's collections of tags; without a choice, what there is to choose from. */
export function collectionFor({ database }: Service, uid: bigint, id: string, language: string) {
  const row = database.get<Row>('SELECT collection, chosen, record FROM person_tags WHERE uid = ? AND collection = ?', [uid, id]);
  return row ? cardOf(row, language) : withChosen(collectionOf(id), {}, language);
}

export function routes(router: Router, service: Service) {
  router.rpc(Profile.method.getTagsConfig, ({ type }, context) => ({
    tagsConfigList: collections
      .filter((collection) => collection.type === typeFor(type))
      .map((collection) => withChosen(collection, {}, languageOf(context))),
    isSkipable: true,
    maximumGameTags: GAMES_PER_PERSON,
  }));
  router.rpc(Profile.method.getMyTags, ({ collectionId }, context) => ({
    tagCollection: collectionFor(service, callerOf(context), collectionId, languageOf(context)),
  }));
  router.rpc(Profile.method.getUserGameTag, ({ collectionId, uid }, context) => ({
    tagCollection: collectionFor(service, uid, collectionId, languageOf(context)),
  }));

  router.rpc(Profile.method.batchGetUserSpecificSection, ({ uids, tagCollectionId }, context) => {
    const userRank: Record<string, MessageInitShape<typeof SectionMapSchema>> = {};
    for (const uid of uids.slice(0, MOST_ASKED)) {
      const { sections = [] } = collectionFor(service, uid, tagCollectionId, languageOf(context));
      const rank = sections.find(({ wellKnownType }) => wellKnownType === WellKnownType.RANK);
      const record = sections.find(({ mlbbRecordV2 }) => mlbbRecordV2);
      if (!rank?.tagsSelectorInput?.tags?.some(({ selected }) => selected)) continue;
      const isIdentified = tagCollectionId === RANKED_GAME && provenRecordOf(service, uid) !== undefined;
      userRank[String(uid)] = { section: { [tagCollectionId]: rank, ...(record && { record }) }, isIdentified };
    }
    return { userRank };
  });
}
