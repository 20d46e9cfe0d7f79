/*
 * Starts and ends relations between the current user and somebody else. Both inviteToRelation and
 * endRelation first ask in a dialog with the person's face and name, and only a yes leads to the
 * request and then to a toast. sendInvitation is the part without the question, so that an earlier
 * invitation can be sent again from its own dialog.
 */
import { unaryCall } from '#core/rpc';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { runWithLoading, showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';

/**
 * A type that is not listed here is named as a couple by relationName, so a new type needs its own
 * entry.
 */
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
/**
 * The bdi element keeps a name written from right to left from disturbing the text around it.
 */
const About = ({ uid, name, text }: AboutProps) => (
  <span class="flex flex-col items-center gap-1">
    <AvatarImage uid={uid} size={56} class="rounded-full" />
    <bdi class="font-semibold text-ink">{name}</bdi>
    {text}
  </span>
);

/** Asks somebody to be one's partner, bestie or friend, and tells whether it was sent. They find the invitation in the conversation. */
export async function inviteToRelation(uid: bigint, name: string, type: RelationShipType): Promise<boolean> {
  const text = lookupMessage('relationship_dialog_invite_content_by_me', { relationName: relationName(type) });
  const isSure = await showTwoButtonDialog({
    title: lookupMessage('relationship_invite_dialog_title'),
    message: <About uid={uid} name={name} text={text} />,
  });
  if (isSure) await sendInvitation(uid, type);
  // Anything but true, such as no answer at all, becomes false. If the request rejects, this line
  // is not reached and the caller gets the error instead of false.
  return isSure === true;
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
  // Only the uid is sent: name and type serve the question alone and do not choose what is ended.
  await runWithLoading(() => unaryCall(Friendship.method.unbindRelation, { targetUid }));
  showLocalizedToast('relationship_break_up_toast');
}

/**
 * Asks nothing, so callers must have the person's consent already. The toast follows the request
 * and does not appear if that rejects.
 */
export async function sendInvitation(targetUid: bigint, type: RelationShipType) {
  await runWithLoading(() => unaryCall(Friendship.method.inviteRelation, { targetUid, type }));
  showLocalizedToast('relationship_invite_toast');
}
