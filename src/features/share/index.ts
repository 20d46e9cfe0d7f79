import type { ShareContent } from './content';

export type { ShareContent };

/** Offers to send something to friends, groups and other apps. True when it went to anybody. */
export const openShareSheet = async (content: ShareContent): Promise<boolean> => (await import('./ShareSheet')).showShareSheet(content);
