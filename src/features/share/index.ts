import type { ShareContent } from './content';
import type { ShareLook } from './ShareSheet';

export type { ShareContent };

/** Offers to send something to friends, groups and other apps. True when it went to anybody. */
export const openShareSheet = async (content: ShareContent, look?: ShareLook): Promise<boolean> =>
  (await import('./ShareSheet')).showShareSheet(content, look);

/** Sends something to one person at once. */
export async function shareWith(uid: bigint, nickname: string, content: ShareContent): Promise<boolean> {
  const [{ sendMessage, userPeer }, { sharePayload }] = await Promise.all([import('#features/chat'), import('./content')]);
  return sendMessage(userPeer(uid, nickname), sharePayload(content));
}
