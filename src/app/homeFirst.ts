import { topPage } from '#core/pages';
import { currentHomeTab, isHomeFilled } from '#core/pages/home';
import { whenIdle } from '#platform/idle';

const LONGEST_MS = 5000;

/** Who opens the app at home waits for its rooms: what they don't see yet comes after them. */
export async function homeFirst(): Promise<void> {
  if (topPage.peek()?.name === 'main' && currentHomeTab.peek() === 'entertainment') {
    await new Promise<void>((done) => {
      setTimeout(done, LONGEST_MS);
      isHomeFilled.subscribe((isFilled) => isFilled && done());
    });
  }
  await whenIdle();
}
