/*
 * Starts what runs for a signed-in person. One watch follows the id of the current user and, when
 * there is one, hands the scope of that session to the functions in the list, one after the other.
 * Nothing is stopped here: what a keeper starts has to be tied to the scope it gets, so that it
 * ends with the session.
 */
import { untracked } from '@preact/signals';
import { type Scope, watch } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { keepNewFace } from '#features/account/register/newFace';
import { keepCoupleInvitations } from '#features/chat/coupleInvitations';
import { keepGreetings } from '#features/chat/greetings/greetings';
import { keepMissions } from '#features/chat/spark/missions';
import { keepBonds } from '#features/contacts/bonds';
import { keepChatBackgrounds } from '#features/contacts/chatBackgrounds';
import { keepNewcomerNews } from '#features/contacts/closeFriends/newcomerNews';
import { keepContacts } from '#features/contacts/following';
import { keepNewcomers } from '#features/contacts/newcomers';
import { keepNewFollowers } from '#features/contacts/newFollowers';
import { keepPartner } from '#features/contacts/partner';
import { keepPresence } from '#features/contacts/presence';
import { keepAnnouncementTimes, keepApplications, keepGroups } from '#features/groups';
import { keepIconNumber } from '#features/notices/iconNumber';
import { keepDeviceKnown } from '#features/notices/whileClosed';
import { keepPraises } from '#features/people/praises';
import { keepPremium } from '#features/people/premium';
import { keepStandings } from '#features/people/standing';
import { keepVip } from '#features/people/vip';
import { keepFollowedNews } from '#features/posts/feed/followedNews';
import { keepInteractionNews } from '#features/posts/interactions/news';
import { keepHelpAnswers } from '#features/profile/help/customerService';
import { keepLevelUps } from '#features/profile/levels/levelUps';
import { keepNewsOfMine } from '#features/profile/me/news';
import { keepAskedLogs } from '#features/profile/report/askedLogs';
import { keepBalances } from '#features/wallet/balances';

/** Each keeps something of the signed-in person on this device, until they sign out. What they may have missed: `whenHeard`. */
const keepers: readonly ((session: Scope) => unknown)[] = [
  keepNewFace,
  keepContacts,
  keepPresence,
  keepChatBackgrounds,
  keepNewcomers,
  keepNewcomerNews,
  keepNewFollowers,
  keepGreetings,
  keepMissions,
  keepPartner,
  keepCoupleInvitations,
  keepBonds,
  keepStandings,
  keepPraises,
  keepLevelUps,
  keepHelpAnswers,
  keepNewsOfMine,
  keepInteractionNews,
  keepFollowedNews,
  keepVip,
  keepPremium,
  keepGroups,
  keepAnnouncementTimes,
  keepApplications,
  keepBalances,
  keepDeviceKnown,
  keepIconNumber,
  keepAskedLogs,
];

/** Keeps what belongs to whoever is signed in. */
export function keepSession(scope: Scope): void {
  watch(scope, () => {
    // Reading the value makes the watch run again when somebody else signs in. Without a person
    // the id is 0n, which counts as false, and nothing starts.
    if (currentUserId.value) {
      // Keepers may read signals while they start. Tracked, those would belong to this watch, and
      // a change of one would start the whole list a second time in the same session.
      untracked(() => {
        // They get the session's scope, not the one above, which has to outlast signing out.
        // Promises aren't awaited, so a keeper can't count on an earlier one being done.
        for (const keep of keepers) void keep(sessionScope());
      });
    }
  });
}
