import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import { type RelationInviteInfo, RelationShipType, RelationInviteStatus as Status } from '#proto/friendship/relations_pb';
import { runWithLoading, showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { sendMessage } from './sending/sending';
import { userPeer } from './store/session';

const names: Readonly<Partial<Record<number, PlainMessageKey>>> = {
  [RelationShipType.RelationType_FRIEND]: 'profile_relationship_friend',
  [RelationShipType.RelationType_BESTIE]: 'profile_relationship_bestie',
};
/** "CP", "Bestie" or "Friend" */
export const relationName = (type: number): string => lookupMessage(names[type] ?? 'profile_relationship_cp');

interface AboutProps {
  uid: bigint;
  name: string | undefined;
  text: string;
}
const About = ({ uid, name, text }: AboutProps) => (
  <span class="flex flex-col items-center gap-1">
    <AvatarImage uid={uid} size={56} class="rounded-full" />
    <bdi class="font-semibold text-ink">{name}</bdi>
    {text}
  </span>
);

/** Asks somebody to be one's partner, bestie or friend. They find the invitation in the conversation. */
export async function inviteToRelation(uid: bigint, name: string, type: RelationShipType): Promise<void> {
  const text = lookupMessage('relationship_dialog_invite_content_by_me', { relationName: relationName(type) });
  const isSure = await showTwoButtonDialog({
    title: lookupMessage('relationship_invite_dialog_title'),
    message: <About uid={uid} name={name} text={text} />,
  });
  if (isSure) await sendInvitation(uid, type);
}

/** Ends what one is to somebody, for both. */
export async function endRelation(targetUid: bigint, name: string, type: RelationShipType): Promise<void> {
  const text = lookupMessage('relationship_dialog_break_up_content', { relationName: relationName(type) });
  const isSure = await showTwoButtonDialog({
    title: lookupMessage('relationship_separate_dialog_title'),
    message: <About uid={targetUid} name={name} text={text} />,
    danger: true,
  });
  if (!isSure) return;
  await runWithLoading(() => unaryCall(Friendship.method.unbindRelation, { targetUid }));
  showLocalizedToast('relationship_break_up_toast');
}

async function sendInvitation(targetUid: bigint, type: RelationShipType) {
  await runWithLoading(() => unaryCall(Friendship.method.inviteRelation, { targetUid, type }));
  showLocalizedToast('relationship_invite_toast');
}

const isOver = ({ expiredAt }: RelationInviteInfo) => Number(expiredAt) * 1000 <= Date.now();

/** How an invitation stands, for who has sent it and for whom it is. */
function stateOf(info: RelationInviteInfo, isFromMe: boolean): string {
  const name = { relationName: relationName(info.relationType) };
  if (info.status === Status.IS_ACCEPTED) return lookupMessage('relationship_dialog_content_accept_tips');
  if (info.status === Status.IS_REJECTED) return lookupMessage('relationship_dialog_content_reject_tips1', name);
  if (isOver(info)) return lookupMessage('relationship_dialog_content_expired_tips', name);
  return lookupMessage(isFromMe ? 'relationship_dialog_content_invite_tips1' : 'relationship_dialog_content_invite_from_other', name);
}

/** Tells how an invitation stands. Whom it is for can answer it, and who has sent it in vain can send it again. */
export async function openInvitation(inviteId: bigint): Promise<void> {
  const { info, userInfo } = await runWithLoading(() => unaryCall(Friendship.method.getInviteDetail, { inviteId }));
  if (!info) return;
  const { inviterUid, inviteeUid, relationType, status } = info;
  const isFromMe = inviterUid === currentUserId.peek();
  const isOpen = status === Status.IS_PENDING && !isOver(info);
  const other = isFromMe ? inviteeUid : inviterUid;
  const question = {
    title: lookupMessage(isFromMe ? 'relationship_invite_dialog_title_from_other' : 'relationship_invite_dialog_title_to_me'),
    message: <About uid={other} name={userInfo[String(other)]?.nickname} text={stateOf(info, isFromMe)} />,
  };
  if (isOpen && !isFromMe) {
    const accept = await showTwoButtonDialog({
      ...question,
      confirmLabel: lookupMessage('relationship_dialog_btn_accept'),
      cancelLabel: lookupMessage('relationship_dialog_btn_reject'),
    });
    if (accept !== undefined) await answer(info, accept);
    return;
  }
  const isInVain = isFromMe && !isOpen && status !== Status.IS_ACCEPTED;
  const close = lookupMessage('close');
  const again = lookupMessage('relationship_dialog_btn_resend');
  const wanted = await showTwoButtonDialog({ ...question, confirmLabel: isInVain ? again : close, cancelLabel: close, single: !isInVain });
  if (isInVain && wanted) await sendInvitation(inviteeUid, relationType);
}

async function answer({ inviteId, inviterUid }: RelationInviteInfo, accept: boolean) {
  await runWithLoading(() => unaryCall(Friendship.method.respondRelationInvite, { inviteId, accept }));
  showLocalizedToast(accept ? 'relationship_accept_toast' : 'relationship_reject_toast');
  if (!accept) return;
  const content = { case: 'textMessage', value: { content: lookupMessage('relationship_accept_im_msg') } } as const;
  await sendMessage(userPeer(inviterUid), { content });
}
