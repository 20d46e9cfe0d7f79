import { openPage } from '#core/pages';
import type { Scope } from '#core/scope';
import { createFirstPost } from './firstPost';
import { finishRegistration } from './registration';

/** Once a new person has said what they play, or skipped it: they tell whom they look for there, and meet some players. */
export async function leadToPlayers(scope: Scope, collectionId = ''): Promise<void> {
  finishRegistration();
  if (collectionId) {
    const wrote = await openPage('registerPlaymateInformation', { collectionId });
    // They may have been signed out there.
    if (scope.ended) return;
    // Whoever just went back has not declined.
    if (wrote === false) void createFirstPost(collectionId);
  }
  void openPage('login/registerRecommendUser', { collectionId }, { replace: true });
}
