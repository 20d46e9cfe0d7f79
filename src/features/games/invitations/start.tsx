/*
 * Starts the invitation watchers for each signed-in session and mirrors the invitation signal into
 * a notice on the screen.
 */
import { effect } from '@preact/signals';
import type { Scope } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { showNotice } from '#ui/overlay/banner';
import { followAnswers } from './answering';
import { InviteBanner } from './InviteBanner';
import { invitation, SHOWN_MS, watchInvitations } from './invitation';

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
      if (!value) return undefined;
      // Each invitation gets its own child scope. Its end is the effect's cleanup, so the notice
      // goes as soon as the signal is cleared or replaced.
      const about = scope.child('invitation to a game');
      void showNotice(() => <InviteBanner key="game" invitation={value} />, { kind: 'request', ms: SHOWN_MS, about });
      return about.end;
    }),
  );
}
