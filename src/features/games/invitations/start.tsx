import { effect } from '@preact/signals';
import type { Scope } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { showBanner } from '#ui/overlay/banner';
import { followAnswers } from './answering';
import { InviteBanner } from './InviteBanner';
import { invitation, watchInvitations } from './invitation';

/** Shows invitations into game rooms over whatever the person is doing. */
export function showInvitations(scope: Scope): void {
  scope.own(
    currentUserId.subscribe((uid) => {
      if (!uid) return;
      watchInvitations(sessionScope());
      followAnswers(sessionScope());
    }),
  );
  scope.own(
    effect(() => {
      const { value } = invitation;
      return value && showBanner(() => <InviteBanner key="game" invitation={value} />);
    }),
  );
}
