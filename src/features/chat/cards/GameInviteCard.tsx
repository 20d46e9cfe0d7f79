import { openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { TapGuard } from '#ui/TapGuard';
import type { CardProps } from './card';

const FROM_GROUP_INVITATION = 6;

interface InvitationProps {
  icon: string;
  room: string;
  game: string;
  mine: boolean;
  onJoin: () => unknown;
}

const Invitation = ({ icon, room, game, mine, onJoin }: InvitationProps) => (
  <TapGuard onTap={onJoin} class="flex w-60 max-w-full items-center gap-3 rounded-chip bg-deep p-3 text-start text-white">
    <NetworkImageView address={icon} class="size-9 shrink-0" />
    <span class="min-w-0 flex-1 text-2xs text-white/70">
      <span dir="auto" class="line-clamp-2 font-semibold text-accent text-xs">
        {room}
      </span>
      {game}
    </span>
    {!mine && (
      <span class="shrink-0 rounded-full bg-accent px-3 py-1 font-semibold text-2xs text-on-accent">{lookupMessage('join_group')}</span>
    )}
  </TapGuard>
);

/** Somebody calls the other one into their room to play. */
export function GameInviteCard({ message, value, mine }: CardProps<'gameInviteMessage'>) {
  const join = async () => {
    const { acceptInvitation } = await import('#features/games/invitations/invitation');
    await acceptInvitation({ message, value });
  };
  return <Invitation icon={value.gameInviteIcon} room={value.channelName} game={value.tabName} mine={mine} onJoin={join} />;
}

/** Somebody calls a whole group. */
export const GroupGameInviteCard = ({ message, value, mine }: CardProps<'groupGameInviteMessage'>) => (
  <Invitation
    icon={value.gameInviteIcon}
    room={value.gameInviteStr}
    game={value.tabName}
    mine={mine}
    onJoin={() => openRoomByLink(value.channelId, { channel_source: FROM_GROUP_INVITATION, invite_uid: message.sender.id })}
  />
);
