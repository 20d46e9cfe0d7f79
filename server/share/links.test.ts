/*
 * Follows shared links from end to end: read asks for a link as Ana, fetches its page without
 * signing in, and takes the picture's address out of it. previewOf is called directly where it
 * matters who reads. The service and Ana are the same for all tests here, so what one test creates
 * is still there in the next.
 */
import { expect, test } from 'vitest';
import { readSharedPath, sharedPath } from '#core/sharedLinks';
import { GroupAttribute } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { Share } from '#proto/share/share_pb';
import { createPost } from '#server/posts/posts';
import { createRoom } from '#server/room/rooms';
import { signedInPerson, useService } from '#server/testing';
import { previewOf } from './previews';

const service = await useService({ world: 'still' });
/**
 * Quotes and a tag in the nickname put the escaping to the test, and the language decides in which
 * words her links invite.
 */
const ana = signedInPerson(service, { nickname: 'Ana "<script>"', language: 'ar' }, { share: Share, groups: Group });

/**
 * Taken from the parameter of the client's own method, so a case can only be given with the value
 * that belongs to it.
 */
type Origin = NonNullable<NonNullable<Parameters<typeof ana.share.getShareLink>[0]['shareOrigin']>['origin']>;
async function read(origin: Origin) {
  const { link } = await ana.share.getShareLink({ shareOrigin: { origin } });
  const page = await (await fetch(service.address + link)).text();
  // Without such a tag the picture is '', and fetching it fails the test that needs it.
  const [, picture = ''] = /og:image" content="([^"]+)"/.exec(page) ?? [];
  return { link, page, picture: picture.replaceAll('&#38;', '&') };
}

test('another app finds the name and a picture behind a shared link, and people the page of the app', async () => {
  const room = createRoom(service, { ownerUid: ana.uid, name: 'Tea & talk', tabId: 101 });
  const { page, picture } = await read({ case: 'channelId', value: room });
  expect(page).toContain('<meta property="og:title" content="Tea &#38; talk">');
  // The room was made without a slogan, so the general invitation stands here, in Ana's language.
  expect(page).toContain('og:description" content="وجدتُ غرفة ممتعة');
  expect(page).toContain(`url=/#/channel_live?channel_id=${room}"`);
  const answer = await fetch(picture);
  expect([answer.status, answer.headers.get('content-type')]).toEqual([200, 'image/webp']);
});

test('a locked room tells its name to nobody outside', async () => {
  const room = createRoom(service, { ownerUid: ana.uid, name: 'Night shift', tabId: 101 });
  service.database.run("UPDATE room SET password = '1234' WHERE id = ?", [room]);
  // The page is made for reader 0n, who neither owns the room nor is in it.
  expect((await read({ case: 'channelId', value: room })).page).not.toContain('Night shift');
  const shared = readSharedPath(sharedPath('room', room))!;
  // The same room for two readers: another uid gets nothing at all, its owner gets the name in
  // spite of the password.
  expect([previewOf(service, shared, ana.uid + 1n), previewOf(service, shared, ana.uid)?.title]).toEqual([undefined, 'Night shift']);
});

test('what people call themselves stays words', async () => {
  const { page } = await read({ case: 'uid', value: ana.uid });
  // Each sign becomes its character code: the quote is 34, "<" is 60 and ">" is 62.
  expect(page).toContain('Ana &#34;&#60;script&#62;&#34;');
});

test('a private group tells its name only to who has an invitation', async () => {
  const { groupId } = await ana.groups.createGroup({ groupTagIds: [6n], name: 'Night shift', attribute: GroupAttribute.PRIVATE });
  const { link, page } = await read({ case: 'groupId', value: groupId });
  expect(page).toContain('Night shift');
  // Cutting the link at "?" takes the invitation away and leaves the address of the same group.
  expect(await (await fetch(service.address + link.split('?')[0])).text()).not.toContain('Night shift');
});

test('a post can be read by whoever has its link', async () => {
  const id = createPost(service, { uid: ana.uid, content: 'Cake for everybody' });
  expect(await (await fetch(service.address + sharedPath('post', id))).text()).toContain('Cake for everybody');
});
