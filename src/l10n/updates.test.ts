/*
 * Runs updates against a faked server, one after another, with the store carrying texts and
 * version from each to the next.
 */
import { expect, test, vi } from 'vitest';
import { unaryCall } from '#core/rpc';
import { setLanguage } from './language';
import { lookupMessage, newerMessages } from './messages';
import { updateAppTranslations } from './updates';

vi.mock('#core/rpc', () => ({ unaryCall: vi.fn() }));

function serverSends(version: bigint, texts: Record<string, Record<string, string>>) {
  const bundle = Object.entries(texts).map(([locale, kv]) => ({
    locale,
    kv: Object.entries(kv).map(([key, value]) => ({ key, value })),
  }));
  // The answer serves a single call. The "web" unit comes first to show that only "app" is read.
  vi.mocked(unaryCall).mockResolvedValueOnce({ version, unitData: [{ fileId: 'web' }, { fileId: 'app', bundle }] } as never);
}

test('corrected texts go first, are kept, and never ask for a value that the app does not give', async () => {
  await setLanguage('en');
  // "{count}" is no value the app gives, and an empty locale finds no language, so both texts are
  // dropped.
  serverSends(1n, { en_US: { add: 'Add it', x_waiting: '{count} waiting' }, '': { cancel: 'No' } });
  await updateAppTranslations();
  expect([lookupMessage('add'), lookupMessage('x_waiting', { n: 2 }), lookupMessage('cancel')]).toEqual(['Add it', '2 waiting', 'Cancel']);

  // Emptied as after a restart: what shows next can only come from the store.
  newerMessages.value = {};
  vi.mocked(unaryCall).mockRejectedValueOnce(new Error('offline'));
  await updateAppTranslations();
  expect(lookupMessage('add')).toBe('Add it');

  serverSends(2n, { en: { cancel: 'Stop' } });
  await updateAppTranslations();
  expect(vi.mocked(unaryCall).mock.lastCall?.[1]).toMatchObject({ version: 1n });
  // An answer without texts leaves the earlier corrections in place.
  serverSends(3n, {});
  await updateAppTranslations();
  expect([lookupMessage('add'), lookupMessage('cancel')]).toEqual(['Add it', 'Stop']);
});
