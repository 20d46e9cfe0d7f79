import { fromBinary } from '@bufbuild/protobuf';
import { beforeEach, vi } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { ErrorInfoSchema } from '#proto/core/error_pb';
import { roomTabOf } from '#server/configuration/tabs';
import { switchTab } from '#server/home/ownRoom';
import { signedInPerson, useService } from '#server/testing';
import { entryKey } from './entryKeys';
import { createRoom, roomOf } from './rooms';

// A locked room of the owner's, anew for each test, and a guest who isn't in it yet.

export const service = await useService();

export const newPerson = () => signedInPerson(service, {}, { room: Channel });
export let owner: ReturnType<typeof newPerson>;
export let guest: ReturnType<typeof newPerson>;
export let channelId: bigint;
/** What was told to all in the room. */
export const told = () => vi.mocked(service.pushToRoom).mock.calls.map(([, , record]) => (record as ChannelNotifyMessage).event);
beforeEach(() => {
  vi.spyOn(service, 'pushToRoom').mockClear();
  [owner, guest] = [newPerson(), newPerson()];
  channelId = createRoom(service, { ownerUid: owner.uid, name: 'Tea', tabId: 101, password: 'milk' });
});

/** Turns it into a room of another kind. */
export const become = (tabId: bigint) => switchTab(service, roomOf(service, channelId), roomTabOf(tabId)!, []);

/** Somebody's invitation, sent a moment from now. */
export const keyOf = ({ uid }: { uid: bigint }, id = channelId) => entryKey({ ...service, now: () => Date.now() + 1 }, id, uid);

export const reasonOf = (call: Promise<unknown>) =>
  call.then(
    () => 'allowed',
    (error) => error.findDetails(ErrorInfoSchema)[0]?.reason,
  );
export const events = (): ChannelNotifyMessage[] =>
  service.database
    .all<{ event: Uint8Array }>('SELECT event FROM room_event WHERE room_id = ? ORDER BY number', [channelId])
    .map(({ event }) => fromBinary(ChannelNotifyMessageSchema, event));
