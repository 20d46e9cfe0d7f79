/*
 * Holds back the service's answers and releases them by hand, to check that one made old by an
 * event is dropped and requested again.
 */
import { expect, test, vi } from 'vitest';
import { until } from '#testing';
import { createTestGround } from '../testing';
import { createMore } from './more';

/**
 * Hoisted because `vi.mock` runs before ordinary declarations.
 */
const answers = vi.hoisted((): ((answer: unknown) => void)[] => []);
vi.mock('#core/rpc', () => ({ unaryCall: () => new Promise((resolve) => answers.push(resolve)) }));

test('an answer that was on its way when a PK began is asked for once more', async () => {
  const { ground, tell } = createTestGround();
  const more = createMore({ ...ground, source: 0 });
  tell({ case: 'channelPk', value: {} });
  // The PK raised the change count from 0 to 1, so this answer is discarded.
  answers[0]!('old');
  await until(() => expect(answers).toHaveLength(2));
  expect(more.value).toBeUndefined();
  answers[1]!('new');
  await until(() => expect(more.value).toBe('new'));
});
