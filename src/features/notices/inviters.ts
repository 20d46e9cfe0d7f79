import { whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { sharedSettings } from '#core/store/sharedSettings';
import { contactOf, isFollowedBy, isFollowing, type Relation } from '#features/contacts';
import { GameInvite } from '#proto/game/invite/invite_pb';

const settings = sharedSettings(async () => {
  const { setting } = await unaryCall(GameInvite.method.getInviteSetting, {}, { silent: true });
  return { friendsOnly: setting?.option?.friend ?? false };
});

export const loadInviters = settings.load;
export const keepInviters = (session: Scope): unknown => whenHeard(loadInviters, session);

/** Whether friends alone may invite to play, or also people whom the person follows; nothing until it is known. */
export const friendsAloneInvite = (): boolean | undefined => settings.current.value?.friendsOnly;

export const setFriendsAloneInvite = (friendsOnly: boolean): Promise<void> =>
  settings.change(async () => {
    await unaryCall(GameInvite.method.inviteSetting, { setting: { option: { friend: friendsOnly, friendAndFocusOn: !friendsOnly } } });
    return { friendsOnly };
  });

/** Whether an invitation to play from somebody may show over the page. */
export function wantsInvitationFrom(uid: bigint): boolean {
  const friendsOnly = friendsAloneInvite();
  const relation: Relation = contactOf(uid).peek()?.relation ?? 0;
  return friendsOnly === undefined || (isFollowing(relation) && (!friendsOnly || isFollowedBy(relation)));
}
