/*
 * Runs the screenshot check from end to end: pictures are drawn in the test, uploaded over HTTP,
 * and read by the server's own reader. The first test follows the proven power to the places that
 * show it and then loses the proof by changing the rank. The second covers swapped pictures and
 * pictures that belong to somebody else. Both use one service, so what one person has claimed
 * stays claimed for the others.
 */
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { MlbbSeason, MlbbRecordV2IdentifyStatus as Status } from '#proto/core/tags/mlbb_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Profile } from '#proto/profile/profile_pb';
import { ScreenshotType } from '#proto/profile/screenshots_pb';
import { uploadPlace } from '#server/files/uploads';
import { takeSeat } from '#server/room/seats';
import { drawScreen } from '#server/screenshots/testing';
import { signedInPerson, useService } from '#server/testing';
import { favouritesOn } from './heroes';

const service = await useService({ world: 'still' });

/**
 * "Legendary" is drawn on purpose beside "Epic II": it counts something and must not be taken for
 * a rank.
 */
const profile = (name: string) =>
  drawScreen([
    [name, 200, 150, 40],
    ['Legendary', 200, 400],
    ['Epic II', 800, 250, 44],
  ]);
/**
 * Only the number of matches varies. The figures themselves are claimed for one person, so people
 * who should both succeed need different numbers, such as 320 and 412 below.
 */
const statistics = (matches: number) =>
  drawScreen([
    ['Current Season', 520, 90, 30],
    ...Object.entries({ Matches: `${matches}`, 'Win Rate': '57.3%', MVP: '48', Savage: '14' }).flatMap(([label, value], at) => [
      [value, 120 + at * 280, 260, 40] as const,
      [label, 110 + at * 280, 310, 24] as const,
    ]),
    ['Lancelot', 160, 460, 30],
    ['Granger', 560, 460, 30],
  ]);

/**
 * The file goes through the real upload address, because the server reads it back from its own
 * storage. The key returned is what the request names later.
 */
async function upload(uid: bigint, picture: Uint8Array<ArrayBuffer>) {
  const { uploadUrl, objectKey } = uploadPlace(service, uid, 'image', 'png');
  await fetch(service.address + uploadUrl, { method: 'PUT', body: picture });
  return objectKey;
}

/**
 * Sends the bare key where an address may stand; the server cuts off what precedes the key only if
 * there is something to cut. Each picture is uploaded in the person's own name, as the server
 * demands.
 */
async function prove(person: ReturnType<typeof newPerson>, rank: Uint8Array<ArrayBuffer>, battle: Uint8Array<ArrayBuffer>) {
  const { results } = await person.profile.identifyScreenshot({
    screenshots: [
      { screenshotType: ScreenshotType.SCREENSHOT_TYPE_RANK, screenshotUrl: await upload(person.uid, rank) },
      { screenshotType: ScreenshotType.SCREENSHOT_TYPE_BATTLE, screenshotUrl: await upload(person.uid, battle) },
    ],
  });
  return results;
}
const newPerson = () => signedInPerson(service, {}, { profile: Profile, room: Channel, teams: Friendship });
/**
 * The first game card of a profile, or undefined as long as the person has none.
 */
const cardOf = async (person: ReturnType<typeof newPerson>) =>
  (await person.profile.getProfile({ user: { case: 'uid', value: person.uid } })).gameTags[0];

test('two screenshots put rank and power on the card, on the seat and beside the team card, and a rank that is changed by hand is no longer proven', async () => {
  const ana = newPerson();
  const { id: channelId } = service.database.get<{ id: bigint }>("SELECT id FROM room WHERE tab_id = 201 AND password = ''")!;
  await ana.room.quickJoinChannel({ channelId });
  // Empties the room's seats, so that the result doesn't depend on who sat there before.
  service.database.run('UPDATE seat SET uid = NULL WHERE room_id = ?', [channelId]);
  takeSeat(service, channelId, ana.uid);
  // Seat and team post both exist before the screenshots are read. The power must therefore reach
  // what is already shown, and not just what is made later.
  await ana.teams.operatePlaymateWanted({
    operation: { case: 'postPlaymateWanted', value: { connectionId: 'mobile_legends', content: 'Who joins?' } },
  });
  const [, read] = await prove(ana, profile('Lionheart'), statistics(320));
  // The percent sign in powerRank means that weaker players of the same rank were found; with none
  // the text would be empty.
  expect(read!.sections[0]!.section!.mlbbRecordV2).toMatchObject({ matches: '320', winRate: '57.3%', power: 2578, powerRank: /^\d+%$/ });

  const card = await cardOf(ana);
  const record = () => card!.sections.find(({ mlbbRecordV2 }) => mlbbRecordV2)!.mlbbRecordV2!;
  expect(record()).toMatchObject({
    power: 2578,
    savage: '14',
    season: MlbbSeason.MLBB_SEASON_CURRENT,
    identifyStatus: Status.OCR_IDENTIFIED,
  });
  expect(favouritesOn(card).map(({ name }) => name)).toEqual(['Lancelot', 'Granger']);
  const powerOn = (shown: TagCollection | undefined) => shown?.sections.find(({ mlbbRecordV2 }) => mlbbRecordV2)?.mlbbRecordV2?.power;
  const { spaces } = await ana.room.getMicList({ channelId });
  expect(powerOn(spaces.find(({ micUid }) => micUid === ana.uid)?.tagCollection[0])).toBe(2578);
  const { my } = await ana.teams.getPlaymateWantedList({ queryTags: { id: 'mobile_legends' } });
  expect(powerOn(my?.tags)).toBe(2578);

  // These are the tag objects inside card, not copies. Changing selected on them further down
  // changes what save sends.
  const ranks = card!.sections.find(({ id }) => id === 'rank')!.tagsSelectorInput!.tags;
  expect(ranks.find(({ selected }) => selected)?.localizedName).toBe('Epic');

  // Sends the whole card back as an app would. The first time it is unchanged, and the proof has
  // to survive that.
  const save = async () => (await ana.profile.operateTags({ operation: { case: 'updateTags', value: { tags: card } } })).result;
  const statusOf = ({ value }: Awaited<ReturnType<typeof save>>) =>
    value && 'tags' in value ? value.tags!.sections.find(({ mlbbRecordV2 }) => mlbbRecordV2)!.mlbbRecordV2!.identifyStatus : undefined;
  expect(statusOf(await save())).toBe(Status.OCR_IDENTIFIED);
  // Selects Mythic and deselects Epic in one pass. The card now claims a rank that no screenshot
  // showed, so the status falls back to undefined.
  for (const rank of ranks) rank.selected = rank.localizedName === 'Mythic';
  expect(statusOf(await save())).toBe(Status.IDENTIFY_UNDEFINED);
});

test('pictures that show something else say so, and nobody is proven by the pictures of others', async () => {
  const [ben, cleo] = [newPerson(), newPerson()];
  const [rank, battle] = [profile('Ben'), statistics(412)];
  // Each picture is good but in the wrong place. Both refusals come back in one answer, in the
  // order of the request, and no card is made.
  const swapped = await prove(ben, battle, rank);
  expect(swapped.map(({ LocalizedError }) => LocalizedError)).toEqual([
    expect.stringContaining('No rank'),
    expect.stringContaining('Matches, win rate'),
  ]);
  expect(await cardOf(ben)).toBeUndefined();
  await prove(ben, rank, battle);
  // Cleo's rank picture is her own, but the statistics are Ben's. The call fails as a whole, so
  // her rank doesn't reach a card either.
  await expect(prove(cleo, profile('Cleo'), battle)).rejects.toThrow('Somebody else');
  expect(await cardOf(cleo)).toBeUndefined();
  const screenshots = [ScreenshotType.SCREENSHOT_TYPE_RANK, ScreenshotType.SCREENSHOT_TYPE_BATTLE].map((screenshotType) => ({
    screenshotType,
  }));
  // The file exists, but it was uploaded by Ben. Asked for in Cleo's name it isn't found, so the
  // answer is the same as for missing screenshots.
  const stolen = await upload(ben.uid, profile('Eve'));
  await expect(
    cleo.profile.identifyScreenshot({ screenshots: screenshots.map((asked) => ({ ...asked, screenshotUrl: stolen })) }),
  ).rejects.toThrow('both screenshots');
});
