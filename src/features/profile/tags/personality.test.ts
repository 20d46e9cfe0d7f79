/*
 * Runs the tag editor against a test service from choosing to saving, then reads the result back.
 * A second person with partly the same tags shows how shared ones are sorted.
 */
import { expect, test } from 'vitest';
import { unaryCall } from '#core/rpc';
import { startSession } from '#core/session';
import { Profile } from '#proto/profile/profile_pb';
import { saveTags } from '#server/profile/tags';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { commonTags, createTagEditor, tagsInOrder, wishIn } from './personality';

const service = await connectToService({ world: 'still' });
/**
 * Asks the service each time, so that after saving the test sees what was stored, not what the
 * editor holds.
 */
const mine = async () => (await unaryCall(Profile.method.getMyTags, { collectionId: 'personality' })).tagCollection!;
const names = (tags: readonly { localizedName: string }[]) => tags.map(({ localizedName }) => localizedName);

test('tags are kept in their owner’s order, apart from whom they want to meet', async () => {
  const { uid, token } = signedInPerson(service);
  // The request for one's own tags names no person, so the session has to stand before it is made.
  startSession(uid, token);
  const editor = createTagEditor(await mine());
  // Looks among the editor's sections, which leave the wishes out.
  const idOf = (name: string) =>
    editor.sections.value.flatMap((section) => section.tagsSelectorInput!.tags).find(({ localizedName }) => localizedName === name)!.id;
  for (const name of ['Cats', 'Calm', 'Films', 'Funny', 'Shy']) expect(editor.toggle(idOf(name))).toBe(true);
  expect(editor.toggle(idOf('Loud'))).toBe(false); // the fourth about their character
  // Leaves Cats, Calm, Funny, Shy.
  editor.toggle(idOf('Films'));
  // Takes Shy from position 3 to the front, which gives the order expected below.
  editor.move(3, 0);
  editor.wish(editor.wishes.value!.tagsSelectorInput!.tags[2]!.id);
  await editor.save();

  const kept = await mine();
  expect(names(tagsInOrder(kept))).toEqual(['Shy', 'Cats', 'Calm', 'Funny']);
  expect(wishIn(kept)?.localizedName).toBe('People to sing with');

  const other = signedInPerson(service, {}, { profile: Profile });
  // Funny and Cats are among the first person's tags, Books is not. Books stands in the middle
  // here, so the expected result proves that shared tags are moved ahead while Funny stays before
  // Cats.
  const order = ['Funny', 'Books', 'Cats'].map(idOf);
  saveTags(service, other.uid, 'personality', { character: order, interests: order, order });
  const theirs = (await other.profile.getProfile({})).personalityTag;
  expect(commonTags(kept, theirs).map(({ tag, shared }) => `${tag.localizedName} ${shared}`)).toEqual([
    'Funny true',
    'Cats true',
    'Books false',
  ]);
});
