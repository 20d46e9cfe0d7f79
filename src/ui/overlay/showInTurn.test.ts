/*
 * Queues callbacks that note their name or the time, moves a fake clock on and compares the notes,
 * so pauses of minutes take no real time. Covers are played by writing to the page stack's signal
 * directly. The gate keeps its queue and its pace in module variables, so the modules are loaded
 * afresh for each test, which then switches to fake timers before it queues anything.
 */
import type { Signal } from '@preact/signals';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

let openPages: unknown;
let showInTurn: typeof import('./showInTurn').showInTurn;
// A person's first visit, each time
beforeEach(async () => {
  // Has to run before the imports: only then do they start anew, with the first pause and an empty
  // visit, and share one page stack.
  vi.resetModules();
  [{ openPages }, { showInTurn }] = await Promise.all([import('#core/pages/stack'), import('./showInTurn')]);
});

/** As if something lay over the page, or nothing. */
function cover(isCovered: boolean) {
  // The check for a cover reads just the kind of the last page, and takes an empty stack for an
  // uncovered page.
  (openPages as Signal<unknown>).value = isCovered ? [{ look: { kind: 'dialog' } }] : [];
}

afterEach(() => {
  cover(false);
  vi.useRealTimers();
});

test('the more has been offered, the longer a person is left alone', async () => {
  vi.useFakeTimers();
  const start = Date.now();
  const cameAfter: number[] = [];
  const open = async () => {
    cameAfter.push(Math.round((Date.now() - start) / 10_000) * 10);
    cover(true);
    await new Promise((resolve) => setTimeout(resolve, 1000));
    cover(false);
  };
  for (let offer = 0; offer < 4; offer++) void showInTurn(open);
  await vi.advanceTimersByTimeAsync(440_000);
  // The pause doubles with each offer and counts from its close: 60, 120, then 240 seconds.
  // Rounding to tens swallows the second it is open and the half seconds between looks.
  expect(cameAfter).toEqual([0, 60, 180, 420]);
});

test('after a hint beside a button nothing else comes for a while either', async () => {
  vi.useFakeTimers();
  const start = Date.now();
  const cameAfter: number[] = [];
  const hint = async () => {
    cameAfter.push(Math.round((Date.now() - start) / 1000));
    // Nothing covers the page here, so the hint counts as seen only because its 5 seconds exceed
    // the 3 of `HINT_MS`.
    await new Promise((resolve) => setTimeout(resolve, 5000));
  };
  for (let offer = 0; offer < 2; offer++) void showInTurn(hint);
  await vi.advanceTimersByTimeAsync(600_000);
  expect(cameAfter[1]! - cameAfter[0]!).toBeGreaterThan(5 + 15);
});

test('an offer leaves a pause after what somebody else has sent', async () => {
  vi.useFakeTimers();
  const offer = vi.fn();
  const invitation = () => new Promise((resolve) => setTimeout(resolve, 10_000));
  void showInTurn(invitation, { kind: 'request' });
  await vi.advanceTimersByTimeAsync(5000);
  void showInTurn(offer);
  // The request ends at 10 seconds and the offer keeps 30 from there: at 35 it still waits, at 45
  // it has come.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(offer).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(offer).toHaveBeenCalled();
});

test('the most helpful offer comes first, and after five there is peace', async () => {
  vi.useFakeTimers();
  const came: string[] = [];
  const hint = (name: string) => async () => {
    came.push(name);
    await new Promise((resolve) => setTimeout(resolve, 5000));
  };
  void showInTurn(hint('top-up'), { as: 'firstTopUp' });
  void showInTurn(hint('other'));
  void showInTurn(hint('films'), { as: 'films' });
  for (let more = 0; more < 4; more++) void showInTurn(hint('more'), { as: 'beans' });
  await vi.advanceTimersByTimeAsync(3_600_000);
  // An offer without a name ranks as `others`, before `beans` and `firstTopUp`. Five use up the
  // visit, so the fourth "more" and the top-up are settled without being shown.
  expect(came).toEqual(['films', 'other', 'more', 'more', 'more']);
});

test('who has followed an offer to a page hears of news there', async () => {
  vi.useFakeTimers();
  const news = vi.fn();
  void showInTurn(async () => {
    (openPages as Signal<unknown>).value = [{ look: { kind: 'page' } }];
    await new Promise(() => {}); // they stay there
  });
  void showInTurn(news, { kind: 'news' });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(news).toHaveBeenCalled();
});

test('what was taken away is told before anything else', async () => {
  vi.useFakeTimers();
  const came: string[] = [];
  const open = (name: string) => async () => {
    came.push(name);
    cover(true);
    await new Promise((resolve) => setTimeout(resolve, 5000));
    cover(false);
  };
  void showInTurn(open('level'), { kind: 'celebration' });
  // Queued second yet sorted first, since the queue is read only in a microtask. The level then
  // waits until the cover has been gone for two seconds.
  void showInTurn(open('put out'), { kind: 'setback' });
  await vi.advanceTimersByTimeAsync(20_000);
  expect(came).toEqual(['put out', 'level']);
});

test('a notice that could not come in time is dropped, news wait', async () => {
  vi.useFakeTimers();
  const [notice, news] = [vi.fn(), vi.fn()];
  cover(true);
  void showInTurn(notice, { kind: 'notice' });
  void showInTurn(news, { kind: 'news' });
  // Outlasts the notice's 10 seconds of patience while the page is still covered; news have no
  // such limit.
  await vi.advanceTimersByTimeAsync(15_000);
  cover(false);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(notice).not.toHaveBeenCalled();
  expect(news).toHaveBeenCalled();
});

test('on the first evening three things come in ten minutes, one of them to be closed', async () => {
  vi.useFakeTimers();
  (await import('./pace')).beGentleUntil(Date.now() + 3_600_000);
  const came: string[] = [];
  const show = (name: string) => async () => {
    came.push(name);
    await new Promise((resolve) => setTimeout(resolve, 4000));
  };
  for (const name of ['offer', 'next offer']) void showInTurn(show(name));
  for (let minute = 0; minute < 9; minute++) {
    void showInTurn(show('notice'), { kind: 'notice' });
    await vi.advanceTimersByTimeAsync(60_000);
  }
  // A notice comes first, the offer 30 seconds after it has gone, the second minute's notice last.
  // Each later notice runs out of patience.
  expect(came.sort()).toEqual(['notice', 'notice', 'offer']);
  await vi.advanceTimersByTimeAsync(600_000);
  // The next offer waits until the first is ten minutes old.
  expect(came).toContain('next offer');
});
