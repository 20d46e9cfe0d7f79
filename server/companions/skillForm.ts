/*
 * Turns a companion's stored skill into a form, reads the edited form back, and lets companions
 * sort and delete their skills. formOf and readForm are two halves: the section ids and tags that
 * one writes are what the other looks up and checks, so a new field needs a place in both and in
 * keepSkill. To change a skill, updateSkill loads it, reads the form over it, checks the level if
 * the price differs, and saves before it releases the old recording.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { TagCollectionType } from '#proto/core/enums_pb';
import { type Section, type TagCollection, type TagCollectionSchema, WellKnownType } from '#proto/core/tags/tags_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { downloadUrl, isUploaded, releaseUpload, uploadPlace } from '#server/files/uploads';
import { leaveAlbum } from '#server/profile/album';
import { serviceName, services } from '#server/profile/tagCollections';
import { RANKED_GAME } from '#server/profile/tags';
import { endOrdersFor, incomeOf } from './orders';
import { ranksOf } from './ranks';
import { mayChangePrice } from './score';
import { type Skill, skillIdOf, skillOf } from './skills';

const prices = [30, 60, 90, 120, 150, 180, 240, 300, 400, 500];
const callPrices = [10, 20, 30, 50, 80, 100];
const freeGameFrom = [2, 3, 5, 10];
/**
 * Told to the client as the limit of a text field, and applied again by readForm.
 */
const LONGEST_TEXT = 100;
const VOICE_SECONDS = { minRecordingTime: 3, maxRecordingTime: 60 };

/**
 * When chosen matches none of the tags, nothing is selected: a buy_n of 0 becomes '0', which isn't
 * offered, and so shows as no choice.
 */
const choice = (id: string, tags: readonly { id: string; localizedName?: string }[], chosen: string, needed = false) => ({
  id,
  tagsSelectorInput: {
    config: { minSelect: needed ? 1 : 0, maxSelect: 1 },
    tags: tags.map((tag) => ({ ...tag, selected: tag.id === chosen })),
  },
});
const words = (id: string, value: string) => ({ id, textInput: { value, config: { maxLength: LONGEST_TEXT } } });
const numbers = (values: readonly number[]) => values.map((value) => ({ id: String(value), localizedName: String(value) }));

/** A price, and what of it comes to the companion. */
const withIncome = (price: number) => ({
  id: String(price),
  localizedName: String(price),
  shortLocalizedName: String(incomeOf({ total: BigInt(price) })),
});

/** All that a companion can say about a skill, with what they have said. Until they may change the price, there is only theirs. */
export function formOf(skill: Skill, language = 'en', isPriceFree = true): MessageInitShape<typeof TagCollectionSchema> {
  const { collection, price, introduction, voice, voice_seconds, buy_n, win_rank, call_price, greeting, greeting_away } = skill;
  // The present price is taken out and added back below, so it appears once even if it isn't in
  // the list. A price of 90 leaves ten to choose from, 100 makes eleven; when the price isn't
  // free, just the present one remains.
  const known = prices.filter((one) => isPriceFree && one !== Number(price));
  // Sorted as numbers; the default order compares text and would put 120 before 30.
  const offered = [...known, Number(price)].sort((a, b) => a - b);
  return {
    type: TagCollectionType.ACCOMPANY,
    id: collection,
    localizedName: serviceName(collection, language),
    sections: [
      { ...choice('price', offered.map(withIncome), String(price), true), wellKnownType: WellKnownType.ACCOMPANY_PRICE },
      words('introduction', introduction),
      {
        id: 'voice',
        audioSelectorInput: { url: voice && downloadUrl(voice), recordedTime: Number(voice_seconds), config: VOICE_SECONDS },
      },
      choice('buy_n', numbers(freeGameFrom), String(buy_n)),
      choice('call_price', numbers(callPrices), String(call_price)),
      // A win can be promised where there are ranks to win.
      ...(collection === RANKED_GAME
        ? [
            choice(
              'win',
              ranksOf(collection).map(({ id, name }) => ({ id, localizedName: name })),
              win_rank,
            ),
          ]
        : []),
      words('greeting', greeting),
      words('greeting_away', greeting_away),
    ],
  };
}

/**
 * Gives '' for a section that is missing, is no selector or has nothing selected. Of several
 * selected tags, the first counts.
 */
const chosenOf = (section: Section | undefined) => section?.tagsSelectorInput?.tags.find(({ selected }) => selected)?.id ?? '';

/** The skill as its companion describes it now. Only what the form offers can be chosen. */
export function readForm(service: Service, skill: Skill, { sections }: TagCollection): Skill {
  // If a section id occurs twice, the later one counts.
  const given = new Map(sections.map((section) => [section.id, section]));
  const chosen = (id: string) => {
    const wanted = chosenOf(given.get(id));
    // The form is built with its defaults, so all listed prices are accepted here whatever the
    // companion's level; updateSkill checks that. The language doesn't matter, as only ids are
    // compared.
    const offered = formOf(skill).sections!.find((section) => section.id === id)?.tagsSelectorInput?.tags ?? [];
    return offered.some((tag) => tag.id === wanted) ? wanted : '';
  };
  const price = BigInt(chosen('price') || 0);
  // A price that isn't offered has become '' and then 0 by now, so it is refused like a missing
  // one.
  if (!price) throw refusal(Code.InvalidArgument, 'PRICE_MISSING', 'Please choose a price');
  const { url = '', recordedTime = 0 } = given.get('voice')?.audioSelectorInput ?? {};
  // formOf sends a download address while the row keeps the bare key, so the prefix comes off
  // again. A value without the prefix is taken as the key itself.
  const voice = url.slice(url.startsWith(downloadUrl('')) ? downloadUrl('').length : 0);
  if (voice && !isUploaded(service, 'audio', voice)) throw refusal(Code.InvalidArgument, 'FILE_MISSING', 'A file did not arrive');
  // Spreading splits the text into code points, so the cut at 100 can't leave half a surrogate
  // pair, as slicing the string itself could.
  const written = (id: string) => [...(given.get(id)?.textInput?.value ?? '').trim()].slice(0, LONGEST_TEXT).join('');
  // This is a full replacement, not a patch: a section left out of the request empties its field.
  // Only what isn't listed here, such as uid and collection, carries over.
  return {
    ...skill,
    price,
    introduction: written('introduction'),
    greeting: written('greeting'),
    greeting_away: written('greeting_away'),
    voice,
    voice_seconds: BigInt(voice ? Math.min(recordedTime, VOICE_SECONDS.maxRecordingTime) : 0),
    buy_n: BigInt(chosen('buy_n') || 0),
    win_rank: chosen('win'),
    call_price: BigInt(chosen('call_price') || 0),
  };
}

/** Offers a skill from now on, or as it has been changed. */
export function keepSkill({ database }: Service, skill: Skill): void {
  const { uid, collection, price, introduction, voice, voice_seconds, buy_n, win_rank, call_price, greeting, greeting_away } = skill;
  // The place is set on insert only. A third skill gets 2 and goes last, while saving a change
  // leaves the companion's own order alone.
  database.run(
    `INSERT INTO companion_skill (uid, collection, price, introduction, voice, voice_seconds, buy_n, win_rank, call_price, greeting,
       greeting_away, place)
     VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8, ?9, ?10, ?11, (SELECT count(*) FROM companion_skill WHERE uid = ?1))
     ON CONFLICT DO UPDATE SET price = ?3, introduction = ?4, voice = ?5, voice_seconds = ?6, buy_n = ?7, win_rank = ?8, call_price = ?9,
       greeting = ?10, greeting_away = ?11`,
    [uid, collection, price, introduction, voice, voice_seconds, buy_n, win_rank, call_price, greeting, greeting_away],
  );
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  const ownSkill = (uid: bigint, collection: string) => skillOf(service, skillIdOf({ uid, collection }));

  router.rpc(GameAccompany.method.getCompanionSkill, ({ collectionId }, context) => {
    const uid = callerOf(context);
    return { tags: formOf(ownSkill(uid, collectionId), languageOf(context), mayChangePrice(service, uid)) };
  });

  router.rpc(GameAccompany.method.getUploadUrl, ({ upload }, context) => {
    const uid = callerOf(context);
    // Photos get up to nine places, and further suffixes are dropped. Any other case, even an
    // unset one, gets a single place for audio.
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
      const sorted = update.value.skillId.slice(0, services.length).map((id) => skillOf(service, id));
      // The ids may belong to anybody's skills, but only the collection is used from them,
      // together with the caller's uid. Somebody else's ids can therefore move nothing but the
      // caller's own skills. Those not named keep their place.
      for (const [place, { collection }] of sorted.entries())
        database.run('UPDATE companion_skill SET place = ? WHERE uid = ? AND collection = ?', [place, uid, collection]);
      return {};
    }
    const tags = update.case === 'updateTagCollection' ? update.value.tags : undefined;
    if (!tags) throw refusal(Code.InvalidArgument, 'TAGS_MISSING', 'There is nothing to change');
    const before = ownSkill(callerOf(context), tags.id);
    const skill = readForm(service, before, tags);
    // Only a changed price needs the level, so companions below gold can still save everything
    // else.
    if (skill.price !== before.price && !mayChangePrice(service, skill.uid))
      throw refusal(Code.FailedPrecondition, 'LEVEL_TOO_LOW', 'You can change your price from gold on');
    keepSkill(service, skill);
    // The old recording goes once the row no longer names it; if saving fails, the stored skill
    // keeps its file.
    if (skill.voice !== before.voice) releaseUpload(service, skill.uid, before.voice);
    return {};
  });

  router.rpc(GameAccompany.method.deleteSkill, ({ collectionId }, context) => {
    const skill = ownSkill(callerOf(context), collectionId);
    // Orders are ended while the skill's row still exists. The steps share a transaction, so a
    // failure in one leaves the skill in the database.
    database.transaction(() => {
      endOrdersFor(service, skill);
      database.run('DELETE FROM companion_skill WHERE uid = ? AND collection = ?', [skill.uid, skill.collection]);
      releaseUpload(service, skill.uid, skill.voice);
      leaveAlbum(service, skill.uid, skill.collection);
    });
    return {};
  });
}
