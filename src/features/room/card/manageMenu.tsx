/*
 * Builds the menu for managing somebody in the room. openManageMenu first asks the service what
 * would be refused, then finds the person's seat and joins entries for roles, for the seat or an
 * invitation to one, and for charm, speaking and removal. A chosen entry does its request, and if
 * that is rejected, the wrapper around the action shows the error. The room's state is read with
 * peek, as the menu is put together once and not drawn from signals.
 */
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import type { PreKickOutCheckResp } from '#proto/channel/joining_pb';
import { type MicSpace, MicType } from '#proto/channel/mic_space_pb';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import type { LocalizedString } from '#proto/core/text_pb';
import { type SheetAction, showActionSheet, showLocalizedToast, showRequestError, showToast } from '#ui/overlay';
import type { Room } from '../room';
import { inviteToSeat } from '../seats/managing/InviteToSeat';

interface Target {
  room: Room;
  uid: bigint;
  nickname: string;
  seat: MicSpace | undefined;
}

const { ADMIN, SUPER_ADMIN, NONE } = ChannelAdminRole;

/** The menu doesn't wait longer to learn what will be refused. */
const CHECK_MS = 1_500;

/** Offers what the person may do with somebody in the room. The service checks each of it again. */
export async function openManageMenu(room: Room, uid: bigint, nickname: string): Promise<void> {
  // A failed or late answer becomes undefined, and the menu opens all the same with nothing
  // dimmed.
  const check = await unaryCall(
    Channel.method.preKickOutCheck,
    { channelId: room.id, kickOut: { targetUid: uid } },
    { silent: true, timeoutMs: CHECK_MS },
  ).catch((error) => void logWarn('channel_live_manager', 'preKickOutCheck failed', error));
  // Looked up after the wait, so that the seat is the one held when the menu opens; undefined
  // means the person sits nowhere.
  const seat = room.seats.all.peek().find(({ micUid }) => micUid === uid);
  const target: Target = { room, uid, nickname, seat };
  const entries = [
    ...roleEntries(target),
    ...(seat ? seatEntries(target, seat, check) : [invitation(target)]),
    ...otherEntries(target, check),
  ];
  await showActionSheet(
    entries.map((entry) => ({ ...entry, action: () => Promise.resolve(entry.action?.()).catch(showRequestError) })),
    { name: 'channel_user_manage', label: { text: nickname }, inRoom: true },
  );
}

/** The owner names everybody, super administrators name administrators. */
function roleEntries({ room, uid, nickname }: Target): SheetAction[] {
  const target = room.roles.roleOf(uid);
  const isOwner = room.roles.isOwner.peek();
  const isSuper = room.roles.mine.peek() === SUPER_ADMIN;

  async function setRole(role: ChannelAdminRole) {
    const op = role === NONE ? OperateAdminOp.REMOVE : OperateAdminOp.ADD;
    // The order matters: a refused request throws here, so neither the room's roles nor the seat
    // change and no success is told. Somebody who loses a role then has to give up a host's seat
    // too.
    await unaryCall(Channel.method.operateAdmin, { channelId: room.id, targetUid: uid, op, role });
    room.roles.set(uid, role);
    if (role === NONE) await leaveHostSeat(room, uid);
  }
  // One entry serves both ways: if the person has the role already it takes it away, otherwise it
  // gives it.
  const entry = (key: 'admin' | 'super_admin', role: ChannelAdminRole): SheetAction =>
    target === role
      ? {
          label: lookupMessage(`channel_user_cancel_${key}`),
          action: () => setRole(NONE).then(() => showToast(lookupMessage(`channel_msg_user_be_cancel_${key}`, { nickname }))),
        }
      : {
          label: lookupMessage(`channel_user_set_${key}`),
          action: () => setRole(role).then(() => showToast(lookupMessage(`channel_msg_user_be_set_${key}`, { nickname }))),
        };

  // For the owner, a person without a role gets both entries, while an administrator or super
  // administrator gets just the one that ends that role. Changing from one to the other so takes
  // two steps.
  const superAdmin = isOwner && target !== ADMIN && [entry('super_admin', SUPER_ADMIN)];
  // A super administrator gets this entry without a look at the target's role, since mayManage in
  // the card's head has already ruled out owners and other super administrators.
  const admin = (isOwner ? target !== SUPER_ADMIN : isSuper) && [entry('admin', ADMIN)];
  return [...(superAdmin || []), ...(admin || [])];
}

/** The hosts' seats are for those who look after the room. */
export async function leaveHostSeat(room: Room, uid: bigint): Promise<void> {
  const seats = room.seats.all.peek();
  const seat = seats.find(({ micUid }) => micUid === uid);
  // In a room with 'hire' the first seat counts as a host's whatever its type. With no seats at
  // all both sides of that comparison are undefined and equal, which is why the seat itself is
  // tested next.
  const isHostSeat = seat?.micType === MicType.HOST_MIC || (room.info.has('hire') && seat === seats[0]);
  if (seat && isHostSeat) await room.seats.removeFrom(seat.micId);
}

const invitation = ({ room, uid, nickname }: Target): SheetAction => ({
  label: lookupMessage(room.info.has('songStage') ? 'channel_ktv_invite_to_sing' : 'channel_user_card_up_mic'),
  action: () => inviteToSeat(room, uid, nickname),
});

/** What will be refused says so beforehand. */
const labelOf = (key: PlainMessageKey, isForbidden = false, notice?: LocalizedString) =>
  isForbidden ? <span class="opacity-30">{notice?.value || lookupMessage(key)}</span> : lookupMessage(key);

/**
 * The entries act on the seat by its micId, not on the uid. Without a check the optional reads
 * give undefined, and the labels stay undimmed.
 */
function seatEntries({ room }: Target, { micId, micStatus }: MicSpace, check: PreKickOutCheckResp | void): SheetAction[] {
  const isMuted = micStatus === MicStatus.MUTE;
  const mute: SheetAction = isMuted
    ? {
        label: labelOf('channel_user_cancel_shut_mic', check?.muteForbidden, check?.muteNotice),
        action: () => room.seats.restore(micId).then(() => showLocalizedToast('channel_unmute_mic_success_toast')),
      }
    : {
        label: labelOf('channel_user_shut_mic', check?.muteForbidden, check?.muteNotice),
        action: () => room.seats.mute(micId).then(() => showLocalizedToast('channel_mute_mic_success_toast')),
      };
  // Leaving the seat goes by the same flag as being put out of the room, but no notice is passed,
  // so the dimmed label keeps its own words.
  return [mute, { label: labelOf('channel_user_card_under_mic', check?.kickOutForbidden), action: () => room.seats.removeFrom(micId) }];
}

function otherEntries({ room, uid, nickname, seat }: Target, check: PreKickOutCheckResp | void): SheetAction[] {
  const request = { channelId: room.id, targetUid: uid };
  const operation = { case: 'forbidUser' as const, value: { targetUidList: [uid] } };
  const clearCharm: SheetAction = {
    label: lookupMessage('channel_user_clean_mic_charm'),
    action: () =>
      unaryCall(Channel.method.cleanOnMicCharm, request).then(() =>
        showToast(lookupMessage('channel_clean_mic_charm_success_toast', { nickname })),
      ),
  };
  // Clearing the charm is offered for somebody on a seat; silencing and removal don't depend on
  // one.
  return [
    ...(seat ? [clearCharm] : []),
    {
      label: labelOf('channel_user_banned', check?.kickOutForbidden),
      action: () =>
        unaryCall(Channel.method.operateSpeakingPermission, { channelId: room.id, operation }).then(() =>
          showToast(lookupMessage('channel_banned_user_success_toast', { nickname })),
        ),
    },
    {
      label: labelOf('channel_user_out', check?.kickOutForbidden, check?.kickOutNotice),
      danger: true,
      action: async () => {
        const { kickOutDuration } = await unaryCall(Channel.method.leaveChannel, { channelId: room.id, kickOut: { targetUid: uid } });
        showToast(kickOutText(nickname, Number(kickOutDuration) / 3600));
      },
    },
  ];
}

/** Says for how long somebody stays out: hours as they are spoken, less than one with two decimals. */
function kickOutText(nickname: string, hours: number): string {
  if (hours <= 0) return lookupMessage('channel_kick_user_success_toast', { nickname });
  // The hours come from seconds divided by 3600: 1800 make 0.5 and are told as '0.50', whereas
  // 5400 make 1.5 and are cut to 1.
  return lookupMessage('channel_kick_out_user_toast', { nickname, time: hours < 1 ? hours.toFixed(2) : Math.floor(hours) });
}
