import type { ShareContent } from './content';

export type { ShareContent };

/** Offers to send something to friends, groups and other apps. */
export const openShareSheet = async (content: ShareContent): Promise<void> => (await import('./ShareSheet')).showShareSheet(content);
