import { Code } from '@connectrpc/connect';
import { CheckInvitationCodeResStatus, Scope, Security } from '#proto/security/security_pb';
import { addressIn } from '#server/base/caller';
import { createLimit } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { accountOf } from './accounts';
import { issueValidatedToken, receiverKey } from './codes';

/** Calling codes whose numbers are only let in by invitation. From Antarctica, anybody can see how that goes. */
const invitedOnly = ['672'];

/** Whether somebody new needs an invitation to sign up with this number; mailboxes and outside accounts never do. */
export const needsInvitation = (receiver: string): boolean => invitedOnly.some((code) => receiver.startsWith(`phone ${code}`));

const invalidCode = () => refusal(Code.InvalidArgument, 'INVALID_INVITATION_CODE', 'This invitation code is not valid');

/** Whose code it is: the ID of a person is their invitation. */
export function hostOf({ database }: Service, code: string): bigint {
  const host = database.get<{ uid: bigint }>(
    'SELECT uid FROM profile JOIN account USING (uid) WHERE username = ? AND ban_reason IS NULL AND cancelled_at IS NULL',
    [code.trim()],
  );
  if (!host) throw invalidCode();
  return host.uid;
}

export function routes(router: Router, service: Service) {
  const tries = createLimit(30, 60, service.now);
  router.rpc(Security.method.checkInvitationCode, ({ codeId, phone }, context) => {
    tries.count(addressIn(context));
    hostOf(service, codeId);
    const receiver = receiverKey({ receiver: { case: 'mobile', value: phone } });
    if (accountOf(service, receiver) || !needsInvitation(receiver)) throw invalidCode();
    // Nobody has shown that the number is theirs: it is good for a new account and for nothing else.
    return { status: CheckInvitationCodeResStatus.UNBIND, rawToken: issueValidatedToken(service, receiver, [Scope.SIGN_UP]) };
  });
}
