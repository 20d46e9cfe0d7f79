/*
 * Hands a post's link to the platform's share function, then counts the share and loads the post
 * anew, which refreshes its shared signal.
 */
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { shareOutside } from '#platform/share';
import { Ugc } from '#proto/ugc/ugc_pb';
import { showLocalizedToast } from '#ui/overlay';
import { changeStatistics, loadPost } from './post';

export async function sharePost(id: bigint): Promise<void> {
  const url = `${location.origin}/#/ugcPost?postId=${id}`;
  const result = await shareOutside({ text: lookupMessage('ugc_share_content'), url });
  if (result === 'cancelled') return;
  // A copied link goes on to be counted like any other share.
  if (result === 'copied') showLocalizedToast('share_group_copy_url_success_toast');
  // Awaited before the post is loaded, so that the fresh statistics can already include this
  // share.
  await unaryCall(Ugc.method.incPostShareCount, { id }, { silent: true });
  changeStatistics(await loadPost(id), (now) => now);
}
