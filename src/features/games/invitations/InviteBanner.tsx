/*
 * Draws the banner for one invitation: who calls, into which room, and how many people are there.
 * It keeps no state of its own. Tapping it accepts and swiping dismisses, and both clear the
 * shared invitation signal, from which the banner's owner learns that it has to go.
 */
import { RankBadge } from '#features/profile/gameCards/RankBadge';
import { lookupMessage } from '#l10n';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { BannerCard } from '#ui/tell/BannerCard';
import { acceptInvitation, dismissInvitation, type Invitation } from './invitation';

const LONGEST_NAME = 19;
function cut(name: string): string {
  // Splits by code points, not UTF-16 units, so the cut cannot leave half an emoji behind.
  const letters = Array.from(name);
  return letters.length > LONGEST_NAME ? `${letters.slice(0, LONGEST_NAME + 1).join('')}...` : name;
}

/** Somebody invites the person into their room. A swipe upwards takes it away. */
export function InviteBanner({ invitation }: { invitation: Invitation }) {
  // The chat message tells who invites, for the picture, name and badge; the value inside it
  // describes the room and the game. The badge and the icon of the game are left out when the
  // invitation brings none.
  const { message, value } = invitation;
  return (
    <BannerCard class="h-[75px]" onOpen={() => void acceptInvitation(invitation)} onDismiss={dismissInvitation}>
      <AvatarImage uid={message.sender.id} size={40} />
      <span class="min-w-0 flex-1">
        <span class="flex items-center gap-2">
          <span class="line-clamp-2 font-semibold text-accent text-sm">
            <bdi>{cut(message.sender.name)}</bdi>
          </span>
          {value.invitorGameTag && <RankBadge gameId={value.invitorGameTag.id} uid={message.sender.id} />}
        </span>
        <span class="flex items-center gap-1 text-2xs text-ink-quiet">
          <span class="shrink-0 text-ink">{lookupMessage('tip_share_user_invite')}</span>
          <Picture name="assets/share/ic_share_home_white_50.webp" class="size-3 shrink-0" />
          <span class="line-clamp-2">
            <bdi>{value.channelName}</bdi>
          </span>
          <span class="h-2 w-px shrink-0 bg-current" />
          <Picture name="assets/share/ic_share_people_white_50.webp" class="size-2.5 shrink-0" />
          {value.channelOnlineCount}
        </span>
      </span>
      {value.gameInviteIcon && <NetworkImageView address={value.gameInviteIcon} class="size-6 shrink-0" />}
    </BannerCard>
  );
}
