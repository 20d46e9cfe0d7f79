/*
 * Draws a scrollable list of people and groups, one row per target, and leaves the end of each row
 * to the caller. TargetList passes a target first to TargetFace for picture and name, then to the
 * children function, so the caller decides what can be pressed there. Without targets, a picture
 * and a text stand in for the list.
 */
import type { ComponentChildren } from 'preact';
import { sessionIdOf } from '#features/chat';
import { UserAvatar } from '#features/people/UserAvatar';
import { RankBadge } from '#features/profile/gameCards/RankBadge';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import type { Target } from './targets';

interface TargetListProps {
  targets: readonly Target[];
  /** What can be done with each, at the end of its row */
  children: (target: Target) => ComponentChildren;
  /** Tells how well they play it. */
  game?: string;
}

/** People and groups of whom one is chosen. */
export function TargetList({ targets, game, children }: TargetListProps) {
  if (!targets.length)
    return <EmptyStateView picture="assets/default/empty_messages.webp" text={lookupMessage('channel_share_no_recent')} />;
  return (
    <ul class="h-full overflow-y-auto pb-6">
      {targets.map((target) => (
        <li key={sessionIdOf(target.peer)} class="flex items-center gap-3 px-4 py-2">
          <TargetFace target={target} game={game} />
          {children(target)}
        </li>
      ))}
    </ul>
  );
}

/** Who it is, and how well they play the game. */
export function TargetFace({ target: { peer, name, groupNumber }, game }: { target: Target; game?: string | undefined }) {
  // A fragment, so that picture and name become direct children of the caller's flex row, where
  // flex-1 on the name pushes what follows to the end. A target without a name shows its id
  // instead. The rank badge needs both a game and a person, so groups get none.
  return (
    <>
      {peer.type === PeerType.GROUP ? (
        <AvatarImage uid={peer.id} size={40} url={avatarUrl('group', peer.id, '')} />
      ) : (
        <UserAvatar uid={peer.id} size={40} />
      )}
      <span class="min-w-0 flex-1">
        <bdi class="own-end block truncate font-semibold text-sm">{name || String(peer.id)}</bdi>
        {groupNumber && (
          <span class="block truncate text-ink-quiet text-xs">{lookupMessage('search_group_id_prefix', { content: groupNumber })}</span>
        )}
        {game && peer.type === PeerType.USER && <RankBadge gameId={game} uid={peer.id} />}
      </span>
    </>
  );
}
