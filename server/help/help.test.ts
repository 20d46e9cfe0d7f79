/*
 * Tests help conversations from both sides: the RPC that hands out the page's link, and the HTTP
 * calls that the page makes with the key from it. Both tests share one service, and its log lines
 * are collected so that the SQL in them can be run.
 */
import { expect, test } from 'vitest';
import { GetOnlineCustomerServiceInfoReqInfo as Info, Profile } from '#proto/profile/profile_pb';
import { callAs, signedInPerson, useService } from '#server/testing';
import { tellAnswers } from './talks';

const logged: string[] = [];
const service = await useService({ world: 'none', log: (line) => void logged.push(line) });

type Caller = ReturnType<typeof callAs<typeof Profile>>;

/**
 * The values come after INFO_CLIENT, so a test can replace it, as the second test does with
 * INFO_ANONYMOUS.
 */
async function openTalk(profile: Caller, values = {}) {
  const { entrance } = await profile.getOnlineCustomerServiceInfo({ info: Info.INFO_CLIENT, ...values });
  return new URL(String(entrance.case === 'client' && entrance.value.url), service.address).searchParams.get('talk')!;
}
async function ask(key: string, name: string, values = {}) {
  const response = await fetch(`${service.address}/omcCommonality/api/help/${name}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${key}` },
    body: JSON.stringify({ language: 'en', ...values }),
  });
  return { status: response.status, lines: ((await response.json()).lines ?? []).map(({ text }: { text: string }) => text) };
}
const latestAnswer = async (profile: Caller) =>
  (await profile.getOnlineCustomerServiceInfo({ info: Info.INFO_LATEST_TALK })).entrance.value as { talkTime: bigint };

test('a common question is answered at once, all else waits for whoever runs the service', async () => {
  const { uid, profile } = signedInPerson(service, {}, { profile: Profile });
  const key = await openTalk(profile);
  await ask(key, 'write', { text: 'My coins are missing' });
  expect((await ask(key, 'talk')).lines[1]).toMatch(/^A purchase that was interrupted/);
  expect(service.database.all('SELECT * FROM help_waiting')).toEqual([]);

  // Much like the first text, but only the first one within a day can get a common answer. The
  // lines are now text, answer, text, thanks, so the thanks stand at index 3.
  await ask(key, 'write', { text: 'The coins are still missing' });
  expect((await ask(key, 'talk')).lines[3]).toMatch(/^Thank you/);
  expect(service.database.all('SELECT uid, text FROM help_waiting')).toEqual([{ uid, text: 'The coins are still missing' }]);
  const line = logged.find((one) => one.includes('"The coins are still missing"'))!;
  // Lines by the service itself don't count as an answer here.
  expect((await latestAnswer(profile)).talkTime).toBe(0n);

  // Plays whoever runs the service. The logged statement sets only talk and text, so the defaults
  // make it an answer that isn't told yet, which is what tellAnswers looks for.
  service.database.run(line.slice(line.indexOf('INSERT')));
  tellAnswers(service);
  expect((await latestAnswer(profile)).talkTime).toBeGreaterThan(0n);
  // Fetching the page also moves the conversation's seen mark to this line.
  expect((await ask(key, 'talk')).lines.at(-1)).toBe('Your answer');
  expect((await latestAnswer(profile)).talkTime).toBe(0n); // it has been read
  expect(service.database.all('SELECT * FROM help_waiting')).toEqual([]);
});

test('who can’t sign in writes from their device, and reads nobody else’s conversation', async () => {
  const { uid, profile } = signedInPerson(service, {}, { profile: Profile });
  const own = await openTalk(profile);
  await ask(own, 'write', { text: 'A secret' });
  const banned = await openTalk(callAs(service, Profile, '', 'phone'), { info: Info.INFO_ANONYMOUS, anonymousUid: uid });
  // Claiming the uid opens a conversation of the device's own, not the one that holds “A secret”.
  expect((await ask(banned, 'talk')).lines).toEqual([]);
  await ask(banned, 'write', { text: 'Delete my account' });
  expect((await ask(banned, 'talk')).lines[1]).toMatch(/^Thank you/);
  expect(logged.at(-1)).toContain(`says they are ${uid} waits`);
  // “A secret” waits too, as a single word is too little for a common answer, so the filter picks
  // out the other row.
  expect(service.database.all('SELECT uid, claims_to_be FROM help_waiting WHERE text LIKE ?', ['Delete%'])).toEqual([
    { uid: null, claims_to_be: uid },
  ]);
  // The same device with the same claim finds its row again, and so gets the same key.
  expect(await openTalk(callAs(service, Profile, '', 'phone'), { info: Info.INFO_ANONYMOUS, anonymousUid: uid })).toBe(banned);
  // The id of one conversation with the signature of another: talkOf finds nothing for it.
  expect((await ask(banned.replace(/^\d+/, own.split('.')[0]!), 'talk')).status).toBe(401);
});
