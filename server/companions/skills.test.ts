import { expect, test } from 'vitest';
import { Gender } from '#proto/core/enums_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { saveTags } from '#server/profile/tags';
import { signedInPerson, useService } from '#server/testing';
import { hire } from './testing';

const service = await useService();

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
companion('Ana', Gender.FEMALE, 90, 'rank_epic', 'rank_epic');
companion('Ben', Gender.MALE, 90, 'rank_mythic');
companion('Eva', Gender.FEMALE, 240, 'rank_mythic');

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
  expect(skillCover.map(({ nickname }) => nickname).sort()).toEqual(names);
});

test('each game has filters of its own', async () => {
  const { api } = signedInPerson(service, {}, { api: GameAccompany });
  const namesFor = async (collectionId: string) => (await api.getSkillListFilter({ collectionId })).filterGroups.map(({ name }) => name);
  expect(await namesFor('accompany_mobile_legends')).toEqual(['Gender', 'Price', 'Rank', 'Promised win']);
  expect(await namesFor('roblox')).toEqual(['Gender', 'Price']);
});

test('companions put their games into an order of their own, and nobody else does', async () => {
  const [ana, eve] = [signedInPerson(service, {}, { api: GameAccompany }), signedInPerson(service, {}, { api: GameAccompany })];
  for (const game of ['mobile_legends', 'free_fire']) hire(service, ana.uid, game);
  const idsOf = async () => (await eve.api.getSkillIntroduction({ uid: ana.uid })).skillIntroduction.map(({ skillId }) => skillId);
  const before = await idsOf();
  expect(before).toHaveLength(2);
  const update = { case: 'updateSkillOrder', value: { skillId: before.toReversed() } } as const;
  await eve.api.updateSkill({ update });
  expect(await idsOf()).toEqual(before);
  await ana.api.updateSkill({ update });
  expect(await idsOf()).toEqual(before.toReversed());
});
