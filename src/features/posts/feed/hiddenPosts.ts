import { defineEvent, postEvent } from '#core/events';
import { openBox } from '#core/store/box';
import { showLocalizedToast } from '#ui/overlay';

/** The person does not want to see this post again. */
export const postHidden = defineEvent<bigint>('PostDislikedEvent');

const openHidden = () => openBox<boolean>('HiveUGCBlockPostBoxKey');

/** Takes a post out of all lists on this device, for good. */
export function hidePost(id: bigint): void {
  void openHidden().then((hidden) => hidden.set(String(id), true));
  showLocalizedToast('ugc_post_dislike_toast');
  postEvent(postHidden, id);
}

/** Tells which posts are hidden. */
export async function hiddenPosts(): Promise<(id: bigint) => boolean> {
  const hidden = await openHidden();
  return (id) => hidden.get(String(id)) === true;
}
