import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { clearDownloads, measureDownloads } from '#core/files/download';
import { logError } from '#core/log';
import { lookupMessage } from '#l10n';
import { SettingRow } from '#ui/lists/rows';
import { runWithLoading, showLocalizedToast } from '#ui/overlay';

/** 1536 is "1.50K". */
export function formatByteSize(bytes: number): string {
  const units = ['B', 'K', 'M', 'G'];
  let unit = 0;
  for (; bytes > 1024 && unit < units.length - 1; unit++) bytes /= 1024;
  return `${bytes.toFixed(2)}${units[unit]}`;
}

/** What the app has fetched and keeps on the device, and how to be rid of it. Messages and drafts stay, and so does what it starts with. */
export function CacheRow() {
  const bytes = useSignal(0);
  useEffect(() => {
    measureDownloads().then(
      (size) => {
        bytes.value = size;
      },
      (error) => logError('my_utils', 'the cache can not be measured', error),
    );
  }, []);
  async function clear() {
    try {
      await runWithLoading(clearDownloads, lookupMessage('my_cleaning'));
      bytes.value = 0;
      showLocalizedToast('my_clean_success');
    } catch (error) {
      logError('my_utils', 'clearCache error', error);
      showLocalizedToast('my_clean_failure');
    }
  }
  return (
    <SettingRow
      title={lookupMessage('my_cleancache')}
      value={<span dir="ltr">{formatByteSize(bytes.value)}</span>}
      onTap={clear}
      arrow={false}
    />
  );
}
