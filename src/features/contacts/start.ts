/*
 * Starts the whole list of keepers for the session as soon as somebody is signed in. The watch
 * follows the user id alone, so another id starts the list again with the session scope of that
 * moment.
 */
import { untracked } from '@preact/signals';
import { type Scope, watch } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { keepAnnouncementTimes, keepApplications, keepGroups } from '#features/groups';
import { keepPraises } from '#features/people/praises';
import { keepStandings } from '#features/people/standing';
import { keepVip } from '#features/people/vip';
import { keepInteractionNews } from '#features/posts/interactions/news';
import { keepLevelUps } from '#features/profile/levels/levelUps';
import { keepBonds } from './bonds';
import { keepChatBackgrounds } from './chatBackgrounds';
import { keepContacts } from './following';
import { keepNewcomers } from './newcomers';
import { keepNewFollowers } from './newFollowers';
import { keepPartner } from './partner';
import { keepPresence } from './presence';

const keepers = [
  keepContacts,
  keepPresence,
  keepChatBackgrounds,
  keepNewcomers,
  keepNewFollowers,
  keepPartner,
  keepBonds,
  keepStandings,
  keepPraises,
  keepLevelUps,
  keepInteractionNews,
  keepVip,
  keepGroups,
  keepAnnouncementTimes,
  keepApplications,
];

/** Keeps whom the signed-in person knows on this device: people, groups, and who of them is there. */
export function keepPeople(scope: Scope): void {
  watch(scope, () => {
    if (currentUserId.value) {
      // A signal that a keeper reads while it starts would otherwise become a dependency of the
      // watch, and its next change would start them all again.
      untracked(() => {
        for (const keep of keepers) void keep(sessionScope());
      });
    }
  });
}
