/*
 * Draws one entry of the lists of who is on as a row: picture, name, a line on where they are, and
 * buttons. A tap joins a room but opens a person's profile, and the chat button is there for
 * persons alone. Taps and buttons go through one wrapper that calls onLeave first, then the
 * helpers of goThere.
 */
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { PersonName } from '#features/people/PersonName';
import { lookupMessage } from '#l10n';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { chatWith, join, kindOfPlace, nameOf, openProfile, placeOf } from './goThere';
import type { Attention } from './whoIsOn';

/**
 * A source left out stays undefined, so join takes the default from sourceOf: 56 for a room, 54
 * for a friend, 57 for somebody followed.
 */
interface AttentionRowProps {
  one: Attention;
  /** Tells the room by its name; else what is done there. */
  byName?: boolean;
  /** From which list a room is entered, where it isn't the usual one */
  source?: number;
  /** Closes what the row stands in. */
  onLeave?: () => void;
}

/** Who it is, where they are, and the ways there. */
export function AttentionRow({ one, byName, source, onLeave }: AttentionRowProps) {
  // 0n stands for a person in no room: the line then says they are online, and there is no join
  // button.
  const isThere = placeOf(one) > 0n;
  const leaving = (go: () => void) => () => {
    onLeave?.();
    go();
  };
  // Empty for a room, as its name is already the row's title; byName thus changes nothing there.
  const room = one.kind === 'room' ? '' : one.person.channelOnline?.channel?.name;
  // A room's own topic wins over its tab name. An empty topic falls through to the tab name, which
  // persons get at once.
  const kind = (one.kind === 'room' && one.room.channel?.topic) || kindOfPlace(one);
  const place = byName && room ? lookupMessage('home_friends_online_room', { room }) : kind;
  return (
    <div class="flex min-h-17 items-center gap-2 px-4">
      <TapGuard
        class="flex min-w-0 flex-1 items-center gap-3 py-2"
        onTap={leaving(() => (one.kind === 'room' ? join(one, source) : openProfile(one)))}
      >
        {one.kind === 'room' ? (
          <NetworkImageView address={avatarUrl('channel', one.id, '')} class="size-12 shrink-0 rounded-full" />
        ) : (
          <OnlineAvatar uid={one.id} size={48} />
        )}
        <span class="flex min-w-0 flex-1 flex-col gap-0.5">
          {one.kind === 'room' ? (
            <bdi class="truncate font-semibold text-sm">{nameOf(one)}</bdi>
          ) : (
            <PersonName uid={one.id} name={nameOf(one)} class="font-semibold text-sm" />
          )}
          <span class="flex items-center gap-1 font-semibold text-accent text-xs">
            {isThere ? (
              <Picture name="assets/home/ic_8_nav_home.webp" class="size-3 shrink-0" />
            ) : (
              <span class="size-1.5 shrink-0 rounded-full bg-accent" />
            )}
            <bdi class="truncate">{isThere ? place : lookupMessage('online')}</bdi>
          </span>
        </span>
      </TapGuard>
      {one.kind !== 'room' && (
        <CapsuleButton size="small" look="outline" class="touch-target shrink-0" onPress={leaving(() => chatWith(one))}>
          {lookupMessage('home_friends_online_chat')}
        </CapsuleButton>
      )}
      {isThere && (
        <CapsuleButton size="small" look="dark" class="touch-target shrink-0" onPress={leaving(() => join(one, source))}>
          {lookupMessage('home_friends_online_join')}
        </CapsuleButton>
      )}
    </div>
  );
}
