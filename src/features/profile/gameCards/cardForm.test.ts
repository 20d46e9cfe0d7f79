/*
 * Checks, against a test service, that leaving a card during the reading of its screenshots loses
 * neither side's changes. The form gets a new lane and is left while the check is still running;
 * then the test writes a new rank and a record to the service and reports the reading as finished.
 * Both must be found in the end.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { startSession } from '#core/session';
import { myProfile, refreshMyProfile } from '#features/account';
import { toggleTag } from '#features/account/tags/selection';
import { saveRecord } from '#server/profile/gameRecords';
import { collectionFor, saveTags } from '#server/profile/tags';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { checkState } from '../strength/strengthCheck';
import { createCardForm } from './cardForm';
import { recordOfCard } from './gameCard';
import { isIdentified } from './tiles';

const GAME = 'mobile_legends';
const service = await connectToService({ world: 'still' });
const { uid, token } = signedInPerson(service);
const read = { matches: 320, winRate: 57, mvp: 40, legendary: 0, savage: 0, maniac: 0, tripleKill: 0, highestKill: 0, highestAssist: 0 };

beforeAll(async () => {
  startSession(uid, token);
  saveTags(service, uid, GAME, { rank: ['rank_epic'], lane: ['lane_roam'] });
  await refreshMyProfile();
});

const ownCard = () => myProfile.peek()!.gameTags.find(({ id }) => id === GAME)!;
/**
 * Reads the service's stored selection, not the form or the cached profile, so a change shows up
 * here only once it has been saved.
 */
const chosen = (id: string) =>
  collectionFor(service, uid, GAME, 'en')
    .sections!.find((section) => section.id === id)!
    .tagsSelectorInput!.tags!.flatMap((tag) => (tag.selected ? tag.id : []));

test('who leaves their card while their screenshots are read keeps what they have changed, and what was read', async () => {
  const form = createCardForm(ownCard(), vi.fn());
  const lane = form.card.peek().sections.find(({ id }) => id === 'lane')!;
  // Takes roam off first, then puts another lane on, working on the section that the first step
  // returned.
  const changed = toggleTag(toggleTag(lane, 'lane_roam')!, lane.tagsSelectorInput!.tags.find(({ id }) => id !== 'lane_roam')!.id)!;
  await form.change({ ...form.card.peek(), sections: form.card.peek().sections.map((section) => (section === lane ? changed : section)) });
  checkState.value = 'identifying';
  expect(await form.mayLeave()).toBe(true);

  // The lane is still roam on the service at this point, so its later absence must come from the
  // form's save.
  saveTags(service, uid, GAME, { rank: ['rank_mythic'], lane: ['lane_roam'] });
  saveRecord(service, uid, GAME, { ...read, longestWinStreak: 0, power: 2500 });
  await refreshMyProfile();
  checkState.value = 'identify_finish';
  // The save after the finished check isn't awaited directly, hence the polling. The rank is
  // compared afterwards, when a save that carried the old epic rank along would be noticed.
  await until(() => expect(chosen('lane')).not.toContain('lane_roam'));
  expect(chosen('rank')).toEqual(['rank_mythic']);
  await until(() => expect(isIdentified(recordOfCard(ownCard()))).toBe(true));
});
