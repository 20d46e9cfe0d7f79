/*
 * Feeds a paged list with made-up people, 30 at a time, with a delay and one planned failure, so
 * that paging, retrying and refreshing can be tried.
 */
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { SettingRow } from '#ui/lists/rows';
import { wait } from './Specimen';

let visits = 0;
const people = createPagedList<{ id: number; visit: number }>({
  keyOf: ({ id }) => id,
  async load(start = 0) {
    await wait(700);
    if (start === 0) visits++;
    // The third page fails at its first try.
    if (start === 60 && visits === 1) {
      // Counting on before the throw lets the next try pass; its rows then say visit 2 below
      // others that say visit 1.
      visits = 2;
      throw new Error('A page that fails once');
    }
    // Pages start at 0, 30, 60 and 90; at 90 next is undefined, so the list ends with Person 120.
    return { items: Array.from({ length: 30 }, (_, i) => ({ id: start + i, visit: visits })), next: start < 90 ? start + 30 : undefined };
  },
});

export function Lists() {
  return (
    <div class="flex h-full flex-col">
      <PullRefreshList list={people} header={<p class="p-4 text-sm">PullRefreshList: pull it down; it scrolls on by itself.</p>}>
        {({ id, visit }) => <SettingRow title={`Person ${id + 1}`} value={`visit ${visit}`} onTap={() => {}} />}
      </PullRefreshList>
    </div>
  );
}
