/*
 * Tests how timed work copes with failures and with a locked database. The clock is tested on fake
 * time with a service that is nothing but a log, while the other tests start a real service. The
 * last one gives it a folder on disk, because a second process has to open the same file.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startService } from '#server/start';
import { startClock } from './clock';
import { each } from './failures';
import type { Service } from './service';

test('work that fails stops neither the next nor the next second, and is told once', () => {
  // Must come before startClock, or its interval would run on real time and advancing the timers
  // would do nothing.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const log = vi.fn();
  const done = vi.fn();
  const fail = () => {
    throw new Error('no luck');
  };
  // The failing duty stands first, so the other is reached only if the round goes on after an
  // error.
  const stop = startClock({ log } as unknown as Service, [fail, done]);
  // One round per 1000 ms makes three, at 1000, 2000 and 3000. The duty fails in each, yet the log
  // holds one line.
  vi.advanceTimersByTime(3000);
  expect(done).toHaveBeenCalledTimes(3);
  expect(log.mock.calls).toEqual([[expect.stringContaining('no luck')]]);
  stop();
  vi.advanceTimersByTime(3000);
  expect(done).toHaveBeenCalledTimes(3);
});

test('one that fails holds up no other, and leaves nothing half done', async () => {
  const log = vi.fn();
  const service = await startService({ log });
  service.database.run('CREATE TABLE done (number INTEGER)');
  each(service, [1, 2, 3], (number) => {
    service.database.run('INSERT INTO done VALUES (?)', [number]);
    if (number === 2) throw new Error('no luck');
  });
  // The 2 was inserted before its step threw, so its absence shows that the step was rolled back.
  expect(service.database.all('SELECT number FROM done')).toEqual([{ number: 1n }, { number: 3n }]);
  expect(log.mock.calls).toEqual([[expect.stringContaining('no luck')]]);
  await service.close();
});

test('another process may keep the database for a moment', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'vemo-'));
  const service = await startService({ dataFolder });
  onTestFinished(async () => {
    await service.close();
    rmSync(dataFolder, { recursive: true });
  });
  const path = join(dataFolder, 'vemo.sqlite');
  // Has to be a process of its own: the database calls below block this thread, so a lock held
  // here could never be released while they wait.
  const other = spawn(process.execPath, [
    '-e',
    `const file = new (require('libsql'))(${JSON.stringify(path)});
     file.exec('BEGIN IMMEDIATE');
     console.log('locked');
     const watch = setInterval(() => {
       if (!require('fs').existsSync(${JSON.stringify(`${path}.wanted`)})) return;
       clearInterval(watch);
       setTimeout(() => file.exec('COMMIT'), 300);
     }, 10);`,
  ]);
  await once(other.stdout, 'data');
  // Only now does the other process start its 300 ms, so the time it took to start up doesn't
  // count.
  writeFileSync(`${path}.wanted`, '');
  const since = Date.now();
  service.database.run('CREATE TABLE note (text TEXT)');
  service.database.transaction(() => service.database.run("INSERT INTO note VALUES ('kept')"));
  // Half of the 300 ms leaves room for timing, and is still far more than a write without waiting
  // should take.
  expect(Date.now() - since).toBeGreaterThan(150);
  expect(service.database.get('SELECT text FROM note')).toEqual({ text: 'kept' });
});
