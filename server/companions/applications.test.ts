/*
 * Takes one person through the whole way of becoming a companion, by API calls against a running
 * service. The examination isn't waited for: the test calls it itself, with a clock that is moved
 * ahead. The expectations build on each other, since every step starts from the state that the one
 * before has left.
 */
import { expect, test } from 'vitest';
import { CompanionAuditStatus as Status } from '#proto/core/enums_pb';
import { GameAccompany, RankLimitType } from '#proto/game_accompany/game_accompany_pb';
import { addPhoto } from '#server/profile/album';
import { saveTags } from '#server/profile/tags';
import { signedInPerson, useService } from '#server/testing';
import { examineApplications } from './applications';

const service = await useService();
/**
 * Ten seconds ahead is more than the 6000 ms that an application has to wait, so whatever was just
 * sent is due. Only this copy of the service has the moved clock; `service` itself keeps the real
 * time.
 */
const examine = () => examineApplications({ ...service, now: () => Date.now() + 10_000 });

function applicant() {
  const { uid, api } = signedInPerson(service, {}, { api: GameAccompany });
  // Fills in the form as an app would: fetches it, changes only the introduction, and sends
  // everything back. The `!` makes the test fail at once if the game or the field isn't offered.
  const fill = async (game: string, introduction: string) => {
    const tags = (await api.getSkillConfig({})).tags.find(({ id }) => id === game)!;
    tags.sections.find(({ id }) => id === 'introduction')!.textInput!.value = introduction;
    await api.createSkill({ tags });
  };
  const status = async () => {
    const { companionStatus, rejectedReason } = await api.getCompanionStatus({});
    return [companionStatus, rejectedReason];
  };
  const offered = async () => (await api.getSkillIntroduction({ uid })).skillIntroduction.map(({ collectionId }) => collectionId);
  return { uid, api, fill, status, offered };
}

test('who applies shows who they are, reads why it was no, and is hired in the end; each further game is looked at', async () => {
  const { uid, api, fill, status, offered } = applicant();
  // The requirements are checked in a fixed order, phone, photo, game, so each refusal shows that
  // the one before is met.
  await expect(api.applyCompanion({})).rejects.toThrow('phone number');
  await expect(api.setPersonalCenter({ timeTag: { phone: '12' } })).rejects.toThrow('number');
  await api.setPersonalCenter({ timeTag: { phone: '+6591234567' } }); // as short as in Singapore
  await expect(api.applyCompanion({})).rejects.toThrow('photo');
  addPhoto(service, uid, '/picture');
  await expect(api.applyCompanion({})).rejects.toThrow('game');

  // Eleven digits with spaces between them, which counts as a phone number in the introduction.
  await fill('free_fire', 'Call me: 0151 234 56 78');
  examine();
  expect(await status()).toEqual([Status.UserAuditStatus_Nil, '']); // not sent yet
  await api.applyCompanion({});
  expect(await status()).toEqual([Status.UserAuditStatus_Review, '']);
  await expect(fill('pubg', 'Another one meanwhile')).rejects.toThrow('looked at');
  // With the real clock the application is too young, so nothing may change.
  examineApplications(service); // takes some seconds
  expect((await status())[0]).toBe(Status.UserAuditStatus_Review);
  examine();
  expect(await status()).toEqual([Status.UserAuditStatus_Reject, expect.stringContaining('leave numbers')]);

  // Filling in the form again clears the old refusal, but it has to be sent again as well.
  await fill('free_fire', 'Calm, and never late');
  await api.applyCompanion({});
  examine();
  expect([await status(), await offered()]).toEqual([[Status.UserAuditStatus_Success, ''], ['free_fire']]);
  await expect(fill('free_fire', 'The same once more')).rejects.toThrow('already');

  // Who is a companion already needs no `applyCompanion`: filling in the form sends it.
  await fill('mobile_legends', 'Support and roam, any time');
  expect((await status())[0]).toBe(Status.USER_AUDIT_STATUS_ADD_SKILL);
  examine();
  // Being refused a further game doesn't undo the hiring, so the status stays at success and only
  // the reason tells of it.
  expect(await status()).toEqual([Status.UserAuditStatus_Success, expect.stringContaining('rank')]);
  saveTags(service, uid, 'mobile_legends', { rank: ['rank_warrior'] });
  expect((await api.mlbbRankLimit({})).type).toBe(RankLimitType.LIMIT_TYPE_BAN);
  await fill('mobile_legends', 'Support and roam, any time');
  examine();
  expect((await status())[1]).toContain('high enough'); // also who hasn't been asked before
  // The refusal isn't taken back by a better rank alone; the form has to be sent once more.
  saveTags(service, uid, 'mobile_legends', { rank: ['rank_epic'] });
  expect((await api.mlbbRankLimit({})).type).toBe(RankLimitType.LIMIT_TYPE_UNDEFINED);
  await fill('mobile_legends', 'Support and roam, any time');
  examine();
  expect(await offered()).toEqual(['free_fire', 'mobile_legends']);
});
