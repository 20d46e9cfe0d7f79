/*
 * Draws an invitation to a relation as one large tap target, which opens the invitation by its id.
 * The relation type picks both the picture behind the text and the name shown on it; what looks
 * like a button at the bottom is only a span within the same target.
 */
import { lookupMessage } from '#l10n';
import { RelationShipType } from '#proto/friendship/relations_pb';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { openInvitation } from '../relationInvitation';
import { relationName } from '../relations';
import type { CardProps } from './card';

/**
 * Holds just the types with a picture of their own. Any other number, even one this code doesn't
 * know, falls back to the third picture, named in the card.
 */
const grounds: Readonly<Partial<Record<number, PictureName>>> = {
  [RelationShipType.RelationType_FRIEND]: 'assets/im/relationship_invite_msg_bg_friend.png',
  [RelationShipType.RelationType_BESTIE]: 'assets/im/relationship_invite_msg_bg_bestie.png',
};

/** Somebody would like to be the other one's partner, bestie or friend. */
export const RelationInviteCard = ({ value: { relationType, inviteId } }: CardProps<'relationBindMsg'>) => (
  <TapGuard
    onTap={() => openInvitation(inviteId)}
    class="relative isolate flex size-50 flex-col items-center justify-center gap-3 overflow-hidden rounded-card text-sm text-white"
  >
    <Picture
      name={grounds[relationType] ?? 'assets/im/relationship_invite_msg_bg_cp.png'}
      fit="cover"
      class="absolute inset-0 -z-10 size-full"
    />
    <span>{lookupMessage('relationship_invite_msg_title')}</span>
    <b class="rounded-full bg-white/20 px-6 text-lg">{relationName(relationType)}</b>
    <span class="mt-3 rounded-full bg-white px-8 py-1.5 font-semibold text-deep">{lookupMessage('relationship_btn_check')}</span>
  </TapGuard>
);
