/*
 * Works out who may control playback in a room, and lets that permission be changed in a sheet
 * with two choices. Both rest on the same list: mayPlayIn looks for the helpers' entry in it and
 * stays live as a computed signal, while choosePlayPermission reads it once, as the sheet is
 * built, and hands a whole new list to setPermission.
 */
import { computed, type ReadonlySignal } from '@preact/signals';
import type { Ground } from '#features/room/ground/ground';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { ChannelAdminRole, PlayPermission } from '#proto/core/enums_pb';
import { showActionSheet, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

const { PLAY_PERMISSION_CHANNEL_OWNER: OWNER, PLAY_PERMISSION_ADMIN: HELPERS } = PlayPermission;

/** Whether the person decides what is heard or seen in the room: its owner does, and whoever helps them if they say so. */
export const mayPlayIn = (roles: Ground['roles'], permission: ReadonlySignal<readonly PlayPermission[]>): ReadonlySignal<boolean> =>
  computed(() => {
    const helps = roles.mine.value === ChannelAdminRole.ADMIN || roles.mine.value === ChannelAdminRole.SUPER_ADMIN;
    // The owner needs no entry in the list. For an admin, [OWNER] gives false and [OWNER, HELPERS]
    // gives true; other roles get false with either.
    return roles.isOwner.value || (helps && permission.value.includes(HELPERS));
  });

interface Played {
  permission: ReadonlySignal<readonly PlayPermission[]>;
  setPermission: (wanted: PlayPermission[]) => Promise<void>;
}

/** Asks the owner who may play music, or films. */
export async function choosePlayPermission(
  { permission, setPermission }: Played,
  name: string,
  title: PlainMessageKey,
  labels: Record<'withHelpers' | 'ownerOnly', PlainMessageKey>,
): Promise<void> {
  const isShared = permission.peek().includes(HELPERS);
  const choice = (label: PlainMessageKey, wanted: PlayPermission[], isOn: boolean) => ({
    label: lookupMessage(label),
    icon: <Picture name={isOn ? 'assets/channel/ic_choose_on.webp' : 'assets/channel/ic_choose_off.webp'} class="size-4" />,
    action: () => setPermission(wanted).catch(showRequestError),
  });
  // One choice is marked at a time, since the second takes the opposite of isShared.
  await showActionSheet([choice(labels.withHelpers, [OWNER, HELPERS], isShared), choice(labels.ownerOnly, [OWNER], !isShared)], {
    name,
    inRoom: true,
    title: lookupMessage(title),
  });
}
