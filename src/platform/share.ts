export interface Shared {
  text: string;
  url: string;
}

/** Hands something to the phone's own share sheet, or to the clipboard where there is none. */
export async function shareOutside({ text, url }: Shared): Promise<'shared' | 'copied' | 'cancelled'> {
  if (navigator.share) {
    try {
      await navigator.share({ text, url });
      return 'shared';
    } catch (error) {
      if ((error as Error).name === 'AbortError') return 'cancelled';
    }
  }
  await navigator.clipboard.writeText(`${text} ${url}`);
  return 'copied';
}
