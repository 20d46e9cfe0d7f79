import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { TagCollectionType } from '#proto/core/enums_pb';
import { type Section, type TagCollectionSchema, WellKnownType } from '#proto/core/tags/tags_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { callerOf } from '#server/caller';
import { downloadUrl, isUploaded, uploadPlace } from '#server/files/uploads';
import { collections, withChosen } from '#server/profile/tagCollections';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { type Skill, skillIdOf, skillOf } from './skills';

const prices = [30, 60, 90, 120, 150, 180, 240, 300, 400, 500];
const callPrices = [10, 20, 30, 50, 80, 100];
const freeGameFrom = [2, 3, 5, 10];
const LONGEST_INTRODUCTION = 100;
const VOICE_SECONDS = { minRecordingTime: 3, maxRecordingTime: 60 };

const ranksOf = (collection: string) =>
  withChosen(collections.find(({ id }) => id === collection)!).sections!.find(({ id }) => id === 'rank')?.tagsSelectorInput?.tags ?? [];

const choice = (id: string, tags: readonly { id: string; localizedName?: string }[], chosen: string, needed = false) => ({
  id,
  tagsSelectorInput: {
    config: { minSelect: needed ? 1 : 0, maxSelect: 1 },
    tags: tags.map((tag) => ({ ...tag, selected: tag.id === chosen })),
  },
});
const numbers = (values: readonly number[]) => values.map((value) => ({ id: String(value), localizedName: String(value) }));

/** All that a companion can say about a skill, with what they have said. */
function formOf(skill: Skill): MessageInitShape<typeof TagCollectionSchema> {
  const { collection, price, introduction, voice, voice_seconds, buy_n, win_rank, call_price } = skill;
  const known = prices.includes(Number(price)) ? prices : [...prices, Number(price)].sort((a, b) => a - b);
  return {
    type: TagCollectionType.ACCOMPANY,
    id: collection,
    localizedName: collections.find(({ id }) => id === collection)?.name ?? collection,
    sections: [
      { ...choice('price', numbers(known), String(price), true), wellKnownType: WellKnownType.ACCOMPANY_PRICE },
      { id: 'introduction', textInput: { value: introduction, config: { maxLength: LONGEST_INTRODUCTION } } },
      {
        id: 'voice',
        audioSelectorInput: { url: voice && downloadUrl(voice), recordedTime: Number(voice_seconds), config: VOICE_SECONDS },
      },
      choice('buy_n', numbers(freeGameFrom), String(buy_n)),
      choice('call_price', numbers(callPrices), String(call_price)),
      // A win can be promised where there are ranks to win.
      ...(collection === 'mobile_legends' ? [choice('win', ranksOf(collection) as { id: string }[], win_rank)] : []),
    ],
  };
}

const chosenOf = (section: Section | undefined) => section?.tagsSelectorInput?.tags.find(({ selected }) => selected)?.id ?? '';

export function routes(router: Router, service: Service) {
  const { database } = service;
  const ownSkill = (uid: bigint, collection: string) => skillOf(service, skillIdOf({ uid, collection }));

  router.rpc(GameAccompany.method.getCompanionSkill, ({ collectionId }, context) => ({
    tags: formOf(ownSkill(callerOf(context), collectionId)),
  }));

  router.rpc(GameAccompany.method.getUploadUrl, ({ upload }, context) => {
    const uid = callerOf(context);
    const places =
      upload.case === 'uploadPhoto'
        ? upload.value.suffix.slice(0, 9).map((suffix) => uploadPlace(service, uid, 'image', suffix))
        : [uploadPlace(service, uid, 'audio', upload.value?.suffix ?? '')];
    return {
      uploadUrl: places.map(({ uploadUrl, objectKey, expiresAt }) => ({
        uploadUrl,
        objectKey,
        uploadExpireTime: BigInt(Math.floor(expiresAt / 1000)),
        downloadBaseUrl: downloadUrl(''),
      })),
    };
  });

  router.rpc(GameAccompany.method.updateSkill, ({ update }, context) => {
    if (update.case === 'updateSkillOrder') {
      const uid = callerOf(context);
      const sorted = update.value.skillId.slice(0, collections.length).map((id) => skillOf(service, id));
      for (const [place, { collection }] of sorted.entries())
        database.run('UPDATE companion_skill SET place = ? WHERE uid = ? AND collection = ?', [place, uid, collection]);
      return {};
    }
    const tags = update.case === 'updateTagCollection' ? update.value.tags : undefined;
    if (!tags) throw refusal(Code.InvalidArgument, 'TAGS_MISSING', 'There is nothing to change');
    const skill = ownSkill(callerOf(context), tags.id);
    const given = new Map(tags.sections.map((section) => [section.id, section]));
    /** Only what the form offers can be chosen. */
    const chosen = (id: string) => {
      const wanted = chosenOf(given.get(id));
      const offered = formOf(skill).sections!.find((section) => section.id === id)?.tagsSelectorInput?.tags ?? [];
      return offered.some((tag) => tag.id === wanted) ? wanted : '';
    };
    const price = Number(chosen('price'));
    if (!price) throw refusal(Code.InvalidArgument, 'PRICE_MISSING', 'Please choose a price');
    const { url = '', recordedTime = 0 } = given.get('voice')?.audioSelectorInput ?? {};
    const voice = url.slice(url.startsWith(downloadUrl('')) ? downloadUrl('').length : 0);
    if (voice && !isUploaded(service, 'audio', voice)) throw refusal(Code.InvalidArgument, 'FILE_MISSING', 'A file did not arrive');
    const introduction = (given.get('introduction')?.textInput?.value ?? '').trim();
    database.run(
      `UPDATE companion_skill SET price = ?, introduction = ?, voice = ?, voice_seconds = ?, buy_n = ?, win_rank = ?, call_price = ?
       WHERE uid = ? AND collection = ?`,
      [
        price,
        [...introduction].slice(0, LONGEST_INTRODUCTION).join(''),
        voice,
        voice ? Math.min(recordedTime, VOICE_SECONDS.maxRecordingTime) : 0,
        Number(chosen('buy_n')),
        chosen('win'),
        Number(chosen('call_price')),
        skill.uid,
        skill.collection,
      ],
    );
    return {};
  });

  router.rpc(GameAccompany.method.deleteSkill, ({ collectionId }, context) => {
    const { uid, collection } = ownSkill(callerOf(context), collectionId);
    database.run('DELETE FROM companion_skill WHERE uid = ? AND collection = ?', [uid, collection]);
    return {};
  });
}
