/*
 * Drives a paged list by hand: each load waits in `calls` until the test answers or fails it, in
 * whatever order the case needs. This shows what happens to pages that come late, twice or not at
 * all.
 */
import { expect, test } from 'vitest';
import { createPagedList, type Page } from './pagedList';

interface Answer {
  cursor: number | undefined;
  give(ids: number[], next?: number): Promise<void>;
  fail(): Promise<void>;
}

function createList() {
  const calls: Answer[] = [];
  // A timer fires after the pending promise callbacks, so the list has taken in the answer before
  // the test looks.
  const settle = () => new Promise<void>((resolve) => setTimeout(resolve));
  const load = (cursor: number | undefined) =>
    new Promise<Page<number, number>>((resolve, reject) => {
      calls.push({
        cursor,
        give(items, next) {
          resolve({ items, next });
          return settle();
        },
        fail() {
          reject(new Error('no network'));
          return settle();
        },
      });
    });
  return { list: createPagedList({ load, keyOf: (id: number) => id }), calls };
}

test('pages follow each other to the end, without what came already', async () => {
  const { list, calls } = createList();
  list.refresh();
  await calls[0]!.give([1, 2], 2);
  list.loadMore();
  // Dropped, because the first call has already set `more` to 'loading'.
  list.loadMore();
  expect(calls).toHaveLength(2);
  await calls[1]!.give([2, 3]);
  expect(calls[1]!.cursor).toBe(2);
  expect(list.items.value).toEqual([1, 2, 3]);
  list.loadMore();
  expect(calls).toHaveLength(2);
  expect(list.more.value).toBe('end');
});

test('a page that was asked for before a refresh no longer counts', async () => {
  const { list, calls } = createList();
  list.refresh();
  await calls[0]!.give([1], 1);
  list.loadMore();
  list.refresh();
  // The refresh is answered before the older page, whose round has passed by then, so its 2 is not
  // added.
  await calls[2]!.give([7], 1);
  await calls[1]!.give([2]);
  expect(list.items.value).toEqual([7]);
  expect(list.more.value).toBe('ready');
});

test('failures are told, keep what is there and can be tried again', async () => {
  const { list, calls } = createList();
  const first = list.refresh();
  await calls[0]!.fail();
  expect(await first).toBe(false);
  expect(list.state.value).toBe('failed');

  list.refresh();
  await calls[1]!.give([1], 1);
  list.loadMore();
  await calls[2]!.fail();
  expect(list.more.value).toBe('failed');
  list.loadMore();
  await calls[3]!.give([2], 2);
  list.refresh();
  await calls[4]!.fail();
  expect(list.items.value).toEqual([1, 2]);
  // The failed refresh left the cursor alone too, so paging can go on from 2.
  expect(list.more.value).toBe('ready');
});

test('another question gets no old answer, even when nothing comes', async () => {
  const { list, calls } = createList();
  list.refresh();
  await calls[0]!.give([1, 2]);
  list.restart();
  expect(list.items.value).toEqual([]);
  await calls[1]!.fail();
  expect([list.items.value, list.state.value]).toEqual([[], 'failed']);
  expect(list.error.value).toMatchObject({ message: 'no network' });
});

test('a refresh that another one has overtaken succeeds with it', async () => {
  const { list, calls } = createList();
  const both = Promise.all([list.refresh(), list.refresh()]);
  await calls[0]!.give([1]);
  await calls[1]!.give([2]);
  // The first answer is outdated when it comes, so that refresh waits for the second and takes
  // over its result.
  expect(await both).toEqual([true, true]);
});
