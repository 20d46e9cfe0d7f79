import { lookupMessage } from '#l10n';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { TapGuard } from '#ui/TapGuard';
import type { CardProps } from './card';

/** Somebody calls the other one into their room to play. */
export function GameInviteCard({ message, value, mine }: CardProps<'gameInviteMessage'>) {
  const join = async () => {
    const { acceptInvitation } = await import('#features/games/invitations/invitation');
    await acceptInvitation({ message, value });
  };
  return (
    <TapGuard onTap={join} class="flex w-60 max-w-full items-center gap-3 rounded-chip bg-deep p-3 text-start text-white">
      <NetworkImageView address={value.gameInviteIcon} class="size-9 shrink-0" />
      <span class="min-w-0 flex-1 text-2xs text-white/70">
        <span dir="auto" class="line-clamp-2 font-semibold text-accent text-xs">
          {value.channelName}
        </span>
        {value.tabName}
      </span>
      {!mine && (
        <span class="shrink-0 rounded-full bg-accent px-3 py-1 font-semibold text-2xs text-on-accent">
          {lookupMessage('channel_game_invite_im_join')}
        </span>
      )}
    </TapGuard>
  );
}
