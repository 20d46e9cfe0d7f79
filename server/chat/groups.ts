import { Code } from '@connectrpc/connect';
import { refusal } from '#server/refusal';
import type { Service } from '#server/service';

/** Who gets the messages of a group. */
export const membersOf = (_service: Service, _groupId: bigint): readonly bigint[] => [];

export const groupNames = (_service: Service, _groupIds: readonly bigint[]): ReadonlyMap<bigint, string> => new Map();

/** Refuses who is not in the group. */
export function needMember(service: Service, groupId: bigint, uid: bigint): void {
  if (!membersOf(service, groupId).includes(uid)) throw refusal(Code.PermissionDenied, 'NOT_IN_GROUP', 'You are not in this group');
}

/** Refuses who may not write there now. */
export const needVoice = needMember;

/** Whether somebody may take back what another member wrote. */
export const mayWithdraw = (_service: Service, _groupId: bigint, _uid: bigint, _writer: bigint): boolean => false;
