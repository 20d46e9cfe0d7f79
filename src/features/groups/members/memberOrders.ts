/*
 * Carries out what an owner or manager decides about members, from one action sheet or through the
 * single functions. Most ways lead through `order`, which has members picked by role, runs the
 * action on their ids and ends with a toast or the error. Administrators can only be added up to
 * the group's limit, which is checked before the picker opens and again by the picker itself.
 */
import { lookupMessage } from '#l10n';
import { MemberRole } from '#proto/group/enums_pb';
import { type SheetAction, showActionSheet, showLocalizedToast, showRequestError, showToast } from '#ui/overlay';
import type { GroupModel } from '../group';
import { pickMembers } from './pickMembers';

const { ROLE_NORMAL, ROLE_MANAGER } = MemberRole;

interface Order {
  title: string;
  /** Whom it can concern */
  role?: MemberRole;
  /**
   * How many can be ticked; without it there is no limit.
   */
  max?: number;
  warning?: string;
  run: (uids: bigint[]) => Promise<void>;
  done: Parameters<typeof showLocalizedToast>[0];
}

/** Lets the person choose members, and does something about them. */
async function order(group: GroupModel, { title, role = ROLE_NORMAL, max, warning, run, done }: Order): Promise<void> {
  const uids = await pickMembers(group, { title, role, max, warning, onLimit: () => tellLimit(group) });
  // Leaving the sheet gives undefined; that and an empty choice both end here without a request.
  if (!uids?.length) return;
  try {
    // The toast waits for this, so after a failure only the error is shown.
    await run(uids);
    showLocalizedToast(done);
  } catch (error) {
    showRequestError(error);
  }
}

/**
 * Counts only the managers among the members that the group model holds at this moment.
 */
const managersOf = (group: GroupModel) => group.members.items.peek().filter(({ role }) => role === ROLE_MANAGER);
/**
 * While the group's info is missing the limit is 0, so `addAdministrators` opens no picker.
 */
const limitOf = (group: GroupModel) => group.info.peek()?.maxGroupManager ?? 0;
const tellLimit = (group: GroupModel) => showToast(lookupMessage('chat_group_max_admin_num_toast', { num: limitOf(group) }));

export function addAdministrators(group: GroupModel): unknown {
  // The places still free: with a limit of 5 and 3 managers, 2 can be ticked. With 5 of 5 the
  // result is 0, and only the toast about the limit appears.
  const max = limitOf(group) - managersOf(group).length;
  if (max < 1) return tellLimit(group);
  const title = lookupMessage('chat_group_add_administrator');
  return order(group, { title, max, run: (uids) => group.setManagers(uids, true), done: 'group_add_manager_success' });
}

export const removeAdministrators = (group: GroupModel): Promise<void> =>
  order(group, {
    title: lookupMessage('chat_group_remove_administrator'),
    role: ROLE_MANAGER,
    run: (uids) => group.setManagers(uids, false),
    done: 'group_add_manager_success',
  });

/**
 * `removeMembers` is handed over without its object, so it has to work without `this`.
 */
export const removeMembers = (group: GroupModel): Promise<void> =>
  order(group, {
    title: lookupMessage('chat_group_remove_member'),
    warning: lookupMessage('remove_group_member_tips'),
    run: group.removeMembers,
    done: 'group_remove_member_success',
  });

/** Lets one member write again, or not any more. */
export async function toggleMute(group: GroupModel, uid: bigint, isMuted: boolean): Promise<void> {
  // `isMuted` is how things stand before the call, so its opposite is sent. A failure isn't caught
  // here: it goes to the caller, and no toast appears.
  await group.mute([uid], !isMuted);
  showLocalizedToast(isMuted ? 'chat_group_unbanning' : 'chat_group_banning');
}

/** Everything that who looks after a group can do about its members. */
export function offerOrders(group: GroupModel): Promise<unknown> {
  const choice = (title: string, more: Omit<Order, 'title'>): SheetAction => ({
    label: title,
    action: () => order(group, { title, ...more }),
  });
  // Adding stays enabled at the limit, because pressing it tells the limit. Removing is disabled
  // when no manager is known as the sheet opens.
  const ownersAlone: SheetAction[] = [
    { label: lookupMessage('chat_group_add_administrator'), action: () => addAdministrators(group) },
    {
      label: lookupMessage('chat_group_remove_administrator'),
      action: () => removeAdministrators(group),
      disabled: !managersOf(group).length,
    },
  ];
  return showActionSheet(
    [
      ...(group.isOwner.peek() ? ownersAlone : []),
      choice(lookupMessage('channel_silence'), { run: (uids) => group.mute(uids, true), done: 'chat_group_banning' }),
      choice(lookupMessage('chat_group_remove_banned'), { run: (uids) => group.mute(uids, false), done: 'chat_group_unbanning' }),
      { label: lookupMessage('chat_group_remove_member'), danger: true, action: () => removeMembers(group) },
    ],
    { label: 'group_members' },
  );
}
