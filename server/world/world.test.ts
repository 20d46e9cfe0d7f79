import { expect, test } from 'vitest';
import type { RunningService } from '#server/service';
import { startService } from '#server/start';
import { liveMoment } from './life';
import { createRandom } from './random';

const picture = ({ database }: RunningService) => ({
  people: database.all('SELECT uid, nickname, birthday FROM profile'),
  rooms: database.all('SELECT id, name, tab_id, owner_uid FROM room'),
  seats: database.all('SELECT room_id, number, uid FROM seat'),
});

test('every first start makes the same lively world', async () => {
  const [first, second] = [await startService({ world: 'still' }), await startService({ world: 'still' })];
  const { people, rooms, seats } = picture(first);
  expect(picture(second)).toEqual({ people, rooms, seats });
  expect(people.length).toBeGreaterThan(100);
  expect(rooms.length).toBeGreaterThanOrEqual(40);
  await Promise.all([first.close(), second.close()]);
});

test('a long evening leaves the world sound', async () => {
  const service = await startService({ world: 'still' });
  const random = createRandom(7);
  for (let i = 0; i < 600; i++) liveMoment(service, random);
  const misplaced = service.database.all(
    'SELECT seat.uid FROM seat LEFT JOIN presence USING (uid) WHERE seat.uid IS NOT NULL AND presence.room_id IS NOT seat.room_id',
  );
  expect(misplaced).toEqual([]);
  const { fewest, most } = service.database.get<{ fewest: bigint; most: bigint }>(
    'SELECT min(people) AS fewest, max(people) AS most FROM (SELECT count(uid) AS people FROM room LEFT JOIN presence ON room_id = id GROUP BY id)',
  )!;
  expect([fewest >= 3n, most <= 8n]).toEqual([true, true]);
  await service.close();
});
