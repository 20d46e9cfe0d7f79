/*
 * Opens the database of user 7 twice, first without rows and then with one, and looks at which
 * list places outlive the comparison.
 */
import { expect, test } from 'vitest';
import { database, openUserDatabase, whenCompared } from '#core/database/database';
import { openBox } from './box';

test('how far a list was followed is forgotten when the browser has lost what was here of it', async () => {
  const places = await openBox<bigint>('user_seq_box');
  // Both keys end in 7, but 17 is another user: a digit before the id rules a match out.
  await places.setAll([
    ['contact_seq_key7', 5n],
    ['contact_seq_key17', 9n],
  ]);
  await openUserDatabase(7n);
  await whenCompared();
  expect([...places.entries]).toEqual([['contact_seq_key17', 9n]]);

  await database.run('INSERT INTO my_contacts (uid, age) VALUES (1, 30)');
  await places.set('contact_seq_key7', 6n);
  await openUserDatabase(7n);
  await whenCompared();
  expect(places.get('contact_seq_key7')).toBe(6n);
});
