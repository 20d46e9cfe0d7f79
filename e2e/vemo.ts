import { test as base } from '@playwright/test';
import { type RunningService, startService } from '#server/service';
import { signedInPerson } from '#server/testing';

interface Vemo extends RunningService {
  /** The code that was last sent to a phone number or mailbox. */
  codeFor(receiver: string): string;
  newPerson: (person?: Parameters<typeof signedInPerson>[1]) => ReturnType<typeof signedInPerson>;
}

/**
 * Journeys that sign in, or look behind the screen, take `test` from here: each worker has a service of its own,
 * with the same people, and `vemo` reaches into it.
 */
export const test = base.extend<object, { vemo: Vemo }>({
  vemo: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads what a fixture needs from this pattern
    async ({}, use) => {
      const log: string[] = [];
      const service = await startService({ site: 'built', world: 'still', log: (line) => log.push(line) });
      await use({
        ...service,
        newPerson: (person) => signedInPerson(service, person),
        codeFor: (receiver) => log.findLast((line) => line.includes(` ${receiver.replace(/^\+/, '')}: `))?.split(': ')[1] ?? '',
      });
      await service.close();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ vemo }, use) => use(vemo.address),
});

export { expect } from '@playwright/test';
