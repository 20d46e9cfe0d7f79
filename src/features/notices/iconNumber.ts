import { homeTabBadges } from '#core/pages/home';
import { type Scope, watch } from '#core/scope';
import { newInteractionCount } from '#features/posts/interactions/news';
import { numberIcon } from '#platform/appIcon';

/** The installed app's icon tells how much waits for the person: as much as the numbers within say together. */
export function keepIconNumber(session: Scope): void {
  watch(session, () => numberIcon(homeTabBadges.message.value + newInteractionCount.value));
  session.own(() => numberIcon(0));
}
