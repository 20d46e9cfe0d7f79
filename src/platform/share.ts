import { writeClipboard } from './clipboard';

export interface Shared {
  text: string;
  url: string;
  /** Goes along where the phone can hand it on. */
  picture?: File;
}

/** Hands something to the phone's own share sheet, or to the clipboard where there is none. */
export async function shareOutside({ text, url, picture }: Shared): Promise<'shared' | 'copied' | 'cancelled'> {
  if (navigator.share) {
    try {
      const files = picture && navigator.canShare?.({ files: [picture] }) ? { files: [picture] } : {};
      await navigator.share({ text, url, ...files });
      return 'shared';
    } catch (error) {
      if ((error as Error).name === 'AbortError') return 'cancelled';
    }
  }
  await writeClipboard(`${text} ${url}`);
  return 'copied';
}
