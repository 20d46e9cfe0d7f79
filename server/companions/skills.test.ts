/*
 * Tries the companion services through their API: finding by filters, sorting skills,
 * recommendations, latest reviews and the pictures of a game. The tests share one service, and
 * what each adds stays for the next. Their order therefore matters: the search expects nobody but
 * the three companions set up at the top, so it has to run before later tests add more for the
 * same game.
 */
import { expect, test } from 'vitest';
import { Gender } from '#proto/core/enums_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { Order, OrderState } from '#proto/gameaccompany/order_pb';
import { Profile } from '#proto/profile/profile_pb';
import { addPhoto } from '#server/profile/album';
import { saveTags } from '#server/profile/tags';
import { signedInPerson, useService } from '#server/testing';
import { hire } from './testing';

const service = await useService();

/**
 * Writes the skill straight into the table, past the form and its checks, so prices and promised
 * ranks can be set freely. An empty winRank promises nothing.
 */
function companion(nickname: string, gender: Gender, price: number, rank: string, winRank = '') {
  const { uid } = signedInPerson(service, { nickname, gender });
  saveTags(service, uid, 'mobile_legends', { rank: [rank] });
  service.database.run('INSERT INTO companion_skill (uid, collection, price, win_rank) VALUES (?, ?, ?, ?)', [
    uid,
    'mobile_legends',
    price,
    winRank,
  ]);
}
// The three differ so that each filter splits them: only Ana promises a win, only Ben is male,
// only Eva costs more than 200, and Ben and Eva share the highest rank.
companion('Ana', Gender.FEMALE, 90, 'rank_epic', 'rank_epic');
companion('Ben', Gender.MALE, 90, 'rank_mythic');
companion('Eva', Gender.FEMALE, 240, 'rank_mythic');

// Two ranks widen the search while a price narrows it: Eva has a chosen rank but costs 240, so she
// is left out. In the last case each filter alone finds somebody, but no one meets both.
test.each([
  [['gender_female'], ['Ana', 'Eva']],
  [['price_100'], ['Ana', 'Ben']],
  [
    ['rank_epic', 'rank_mythic', 'price_100'],
    ['Ana', 'Ben'],
  ],
  [['mobile_legends_rank_1'], ['Ben', 'Eva']],
  [['win'], ['Ana']],
  [['gender_male', 'win'], []],
])('companions are found by %j', async (secondaryTabIds, names) => {
  const { api } = signedInPerson(service, {}, { api: GameAccompany });
  const queryOption = { tabSelector: [{ collectionId: 'mobile_legends', secondarySelector: [{ secondaryTabIds }] }] };
  const { skillCover } = await api.getSkillList({ queryOption });
  // Sorted by name, because the order of the list isn't what is tested here.
  expect(skillCover.map(({ nickname }) => nickname).sort()).toEqual(names);
});

test('each game has filters of its own', async () => {
  const { api } = signedInPerson(service, {}, { api: GameAccompany });
  const namesFor = async (collectionId: string) => (await api.getSkillListFilter({ collectionId })).filterGroups.map(({ name }) => name);
  expect(await namesFor('accompany_mobile_legends')).toEqual(['Gender', 'Price', 'Rank', 'Promised win']);
  // This id comes without the prefix and its game has no ranks, so both optional groups drop out.
  expect(await namesFor('roblox')).toEqual(['Gender', 'Price']);
});

test('companions put their games into an order of their own, and nobody else does', async () => {
  const [ana, eve] = [signedInPerson(service, {}, { api: GameAccompany }), signedInPerson(service, {}, { api: GameAccompany })];
  for (const game of ['mobile_legends', 'free_fire']) hire(service, ana.uid, game);
  // Read through the other person's account, so this is the order that visitors see.
  const idsOf = async () => (await eve.api.getSkillIntroduction({ uid: ana.uid })).skillIntroduction.map(({ skillId }) => skillId);
  const before = await idsOf();
  expect(before).toHaveLength(2);
  const update = { case: 'updateSkillOrder', value: { skillId: before.toReversed() } } as const;
  // The call succeeds but changes nothing: the update goes by the caller's uid, and she offers
  // neither game.
  await eve.api.updateSkill({ update });
  expect(await idsOf()).toEqual(before);
  await ana.api.updateSkill({ update });
  expect(await idsOf()).toEqual(before.toReversed());
});

test('the list recommends some companions of the game with ranks, and what customers said last', async () => {
  const reader = signedInPerson(service, {}, { api: GameAccompany, orders: Order });
  for (const name of ['Kim', 'Lea', 'Mo']) companion(name, Gender.MALE, 90, 'rank_epic', 'rank_epic');
  const { groups } = await reader.api.getTagCompanionList({});
  // With Ana from the top, four companions promise a win by now, yet the group shows three.
  expect(groups.map(({ title, companionList }) => [title, companionList.length])).toEqual([
    ['Playmates of the week', 3],
    ['Promised win', 3],
  ]);
  // Whichever of the four comes first will do, as all of them have the same rank.
  const [kim] = groups[1]!.companionList;
  expect(kim?.currentSkillIntroduction).toMatchObject({ primaryTag: [{ localizedName: 'Epic' }], price: { newCustomerPrice: true } });
  // The small values for evaluated_at only fix which review is newer.
  const said = (evaluation: string, at: number) =>
    service.database.run(
      `INSERT INTO companion_order (uid, companion_uid, collection, price, discount, times, total, state, created_at, evaluation, evaluated_at, score_skill)
       VALUES (?, ?, 'mobile_legends', 90, 100, 1, 90, ?, 1, ?, ?, 8)`,
      [reader.uid, kim!.uid, OrderState.FINISHED_BY_USER, evaluation, at],
    );
  said('Good', 1);
  said('', 2); // only stars
  said('Better', 3);
  // Newest first. The second review has neither words nor phrases, so it is left out.
  expect((await reader.orders.getLatestNEvaluate({})).items.map(({ evaluation }) => evaluation)).toEqual(['Better', 'Good']);
});

test('the pictures of a game stay until neither a card nor a service shows them', async () => {
  const { uid, api, profile } = signedInPerson(service, { country: 'BR' }, { api: GameAccompany, profile: Profile });
  const collectionId = 'free_fire';
  saveTags(service, uid, collectionId, { rank: ['rank_gold'] });
  hire(service, uid, collectionId);
  addPhoto(service, uid, '/covers/trophy.png', collectionId);
  // A game without pictures may have no entry at all, which counts as 0.
  const pictures = async () => (await profile.getAlbumPhotos({ uid })).tagPhotos[collectionId]?.photos.length ?? 0;
  // The card goes first while the service is still offered, so the picture has to stay.
  await profile.operateTags({ operation: { case: 'deleteTags', value: { tagsId: collectionId } } });
  expect(await pictures()).toBe(1);

  const { skillDetail, accompanyLevel } = await api.getSkillDetailInfo({ uid, collectionId });
  // Without orders or minutes the score is 200 + 30 + 15 = 245, short of the 300 for gold.
  expect([skillDetail?.companion?.country?.flag, accompanyLevel?.name?.defaultValue]).toEqual(['🇧🇷', 'Silver']);
  await api.deleteSkill({ collectionId });
  // Now that the service is gone as well, nothing shows the picture any more.
  expect(await pictures()).toBe(0);
});
