/*
 * Draws a pill with the group's avatar, its online and total member counts, and draws nothing
 * while `shown` is empty. A tap hides the tip and then goes one of two ways: managers get the
 * sheet of `chooseFanGroup`, others the group's chat.
 */
import { openPage } from '#core/pages';
import { groupPeer, sessionIdOf } from '#features/chat';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { lookupMessage } from '#l10n';
import { TapGuard } from '#ui/press/TapGuard';
import type { Room } from '../room';

/** Leads guests into the room's group, and those who look after the room to the choice of it. */
export function FanGroupEntrance({ room }: { room: Room }) {
  const { shown, hideTip } = room.fanGroup;
  const group = shown.value;
  if (!group) return null;

  // The assertions on `group` hold because this handler belongs to a render that got past the
  // return above.
  async function open() {
    hideTip();
    // The role is read at the tap, not at the render, so a change of role in between still leads
    // to the right place.
    if (room.roles.isManager.peek()) await import('./chooseFanGroup').then(({ chooseFanGroup }) => chooseFanGroup(room));
    else void openPage('chat', { session: sessionIdOf(groupPeer(group!.groupId)), name: group!.name });
  }
  return (
    <TapGuard onTap={open} class="touch-target flex min-h-8 max-w-28 items-center gap-1.5 rounded-full bg-white/10 ps-1 pe-2.5 text-start">
      <GroupAvatar group={group} size={24} class="rounded-full" />
      <span class="min-w-0 text-2xs leading-tight">
        <span class="block truncate font-semibold text-2xs">{lookupMessage('channel_live_fan_group_title')}</span>
        <span class="flex items-center gap-0.5 text-ink-quiet">
          <i class="size-1 rounded-full bg-accent" />
          <span dir="ltr">
            <span class="text-ink">{group.onlineMemberNum}</span>/{group.memberNumber}
          </span>
        </span>
      </span>
    </TapGuard>
  );
}
