import type { OpenPage } from '#core/pages';
import { isDue } from '#core/store/howOften';
import { showInTurn } from '#ui/overlay';
import { keepLastGroup, loadStickers, openPairGroup } from '../stickers/stickers';
import type { ChatPeer } from '../store/session';

/** On a lower screen, the panel would leave no place for the messages: there it opens with a tap. */
const LOWEST = 720;

/** Opens the stickers with both their faces in front of two who have just come close enough for them. */
export async function showPairStickers(peer: ChatPeer, { isOnTop, scope }: Pick<OpenPage, 'isOnTop' | 'scope'>, open: () => void) {
  const once = { key: `unlock_replace_avatar_emoji_${peer.id}`, inAll: 1 };
  if (!isDue(once)) return;
  await loadStickers(peer);
  const group = openPairGroup();
  if (!group) return;
  const show = () => {
    keepLastGroup('chat', group.id);
    if (innerHeight >= LOWEST) open();
  };
  await showInTurn(show, { ...once, kind: 'news', when: () => !scope.ended && isOnTop.peek() });
}
