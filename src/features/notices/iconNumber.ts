import { type Scope, watch } from '#core/scope';
import { unreadTotal } from '#features/chat/list/chatList';
import { newInteractionCount } from '#features/posts/interactions/news';
import { numberIcon } from '#platform/appIcon';

/** The installed app's icon tells how much waits for the person. */
export function keepIconNumber(session: Scope): void {
  watch(session, () => numberIcon(unreadTotal.value + newInteractionCount.value));
  session.own(() => numberIcon(0));
}
