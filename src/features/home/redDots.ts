import { DAY_MS } from '#core/clock';
import { currentHomeTab, discoverSubTab, homeTabBadges } from '#core/pages/home';
import { type Scope, watch } from '#core/scope';
import { createNewMark } from '#core/store/newMark';
import { preferenceStore } from '#core/store/settings';
import { isFollowedNew } from '#features/posts/feed/followedNews';
import { newInteractionCount } from '#features/posts/interactions/news';

/** When home was first seen; 0 once the person has looked into the party. */
const partyUnseenSince = 'KEY_IS_SHOW_PARTY_RED_DOT';
const feedMark = createNewMark('SquareRedDot', { ofDevice: true });

function isPartyForgotten(): boolean {
  if (preferenceStore.get(partyUnseenSince) === undefined) preferenceStore.set(partyUnseenSince, Date.now());
  const since = preferenceStore.get(partyUnseenSince, 0);
  return since > 0 && Date.now() - since >= DAY_MS;
}

/**
 * Points at the tabs that somebody has never opened: at the feed from the start, at the party after a day. Later, at the
 * feed whenever those they follow have written, or others have answered them.
 */
export function followRedDots(scope: Scope): void {
  homeTabBadges.party.value = isPartyForgotten();
  watch(scope, () => {
    if (currentHomeTab.value === 'party') {
      preferenceStore.set(partyUnseenSince, 0);
      homeTabBadges.party.value = false;
    }
    // Whoever is there sees marks where it stands.
    const isThere = currentHomeTab.value === 'discover';
    if (isThere && discoverSubTab.value === 'trend') feedMark.clear();
    homeTabBadges.discover.value = !isThere && (feedMark.isDue() || isFollowedNew.value || newInteractionCount.value > 0);
  });
}
