import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationShipType, RelationInviteStatus as Status } from '#proto/friendship/relations_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/TapGuard';
import { sendMessage } from '../sending/sending';
import { userPeer } from '../store/session';
import type { CardProps } from './card';

interface Look {
  name: PlainMessageKey;
  ground: PictureName;
}
const couple: Look = { name: 'profile_relationship_cp', ground: 'assets/im/relationship_invite_msg_bg_cp.png' };
const looks: Readonly<Partial<Record<number, Look>>> = {
  [RelationShipType.RelationType_FRIEND]: {
    name: 'profile_relationship_friend',
    ground: 'assets/im/relationship_invite_msg_bg_friend.png',
  },
  [RelationShipType.RelationType_BESTIE]: {
    name: 'profile_relationship_bestie',
    ground: 'assets/im/relationship_invite_msg_bg_bestie.png',
  },
};

/** Somebody would like to be the other one's partner, bestie or friend. */
export function RelationInviteCard({ value: { relationType, inviteId } }: CardProps<'relationBindMsg'>) {
  const look = looks[relationType] ?? couple;
  return (
    <TapGuard
      onTap={() => answerInvitation(inviteId, relationType).catch(showRequestError)}
      class="relative isolate flex size-50 flex-col items-center justify-center gap-3 overflow-hidden rounded-card text-sm text-white"
    >
      <Picture name={look.ground} fit="cover" class="absolute inset-0 -z-10 size-full" />
      <span>{lookupMessage('relationship_invite_msg_title')}</span>
      <b class="rounded-full bg-white/20 px-6 text-lg">{lookupMessage(look.name)}</b>
      <span class="mt-3 rounded-full bg-white px-8 py-1.5 font-semibold text-deep">{lookupMessage('relationship_btn_check')}</span>
    </TapGuard>
  );
}

/** Tells how an invitation stands, and lets whom it is for answer. */
export async function answerInvitation(inviteId: bigint, relationType: number): Promise<void> {
  const relationName = lookupMessage((looks[relationType] ?? couple).name);
  const { info, userInfo } = await runWithLoading(() => unaryCall(Friendship.method.getInviteDetail, { inviteId }));
  if (!info) return;
  const isFromMe = info.inviterUid === currentUserId.peek();
  const isOver = Number(info.expiredAt) * 1000 <= Date.now();
  const state = () => {
    if (info.status === Status.IS_ACCEPTED) return lookupMessage('relationship_dialog_content_accept_tips');
    if (info.status === Status.IS_REJECTED) return lookupMessage('relationship_dialog_content_reject_tips1', { relationName });
    if (isOver) return lookupMessage('relationship_dialog_content_expired_tips', { relationName });
    return lookupMessage(isFromMe ? 'relationship_dialog_content_invite_tips1' : 'relationship_dialog_content_invite_from_other', {
      relationName,
    });
  };
  const mayAnswer = !isFromMe && !isOver && info.status === Status.IS_PENDING;
  const title = lookupMessage(isFromMe ? 'relationship_invite_dialog_title_from_other' : 'relationship_invite_dialog_title_to_me');
  if (!mayAnswer) {
    await showTwoButtonDialog({ title, message: state(), confirmLabel: lookupMessage('relationship_dialog_btn_close'), single: true });
    return;
  }
  const accept = await showTwoButtonDialog({
    title,
    message: (
      <span class="flex flex-col items-center gap-1">
        <AvatarImage uid={info.inviterUid} size={56} class="rounded-full" />
        <bdi class="font-semibold text-ink">{userInfo[String(info.inviterUid)]?.nickname}</bdi>
        {state()}
      </span>
    ),
    confirmLabel: lookupMessage('relationship_dialog_btn_accept'),
    cancelLabel: lookupMessage('relationship_dialog_btn_reject'),
  });
  if (accept === undefined) return;
  await runWithLoading(() => unaryCall(Friendship.method.respondRelationInvite, { inviteId, accept }));
  showLocalizedToast(accept ? 'relationship_accept_toast' : 'relationship_reject_toast');
  if (!accept) return;
  const content = { case: 'textMessage', value: { content: lookupMessage('relationship_accept_im_msg') } } as const;
  await sendMessage(userPeer(info.inviterUid), { content });
}
