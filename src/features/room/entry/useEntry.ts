import { useSignal, useSignalEffect } from '@preact/signals';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { type OpenPage, openPage, type PageParameters } from '#core/pages';
import { ServiceError } from '#core/rpc';
import { lookupMessage, requestErrorText } from '#l10n';
import { currentRoom, currentRoomId } from '../currentRoom';
import { openRoomByLink } from '../index';
import type { Room } from '../room';
import { type JoinRequest, joinChannel, leaveChannel } from './joining';
import { askPassword } from './PasswordDialog';

/** What lists tell of the rooms in them: the service learns which leads people where. */
function toldByList(parameters: PageParameters<'channel_live'>): JoinRequest['reportExtraInfo'] {
  const told = (['hot_value', 'rank', 'number', 'gift', 'position'] as const).flatMap((name) => {
    const value = parameters[name];
    return value === undefined ? [] : [[name, value] as const];
  });
  return told.length ? { numExtra: Object.fromEntries(told) } : undefined;
}

const isLocked = (error: unknown): boolean => error instanceof ServiceError && error.reason === 'CHANNEL_LOCKED';

/** Brings the person into the room that the page was opened for, and closes the page when they are out of it again. */
export function useEntry(parameters: PageParameters<'channel_live'>, page: OpenPage) {
  const failure = useSignal('');
  const wasInside = useRef(false);

  const { channel_id: channelId = 0n, display_id: displayId } = parameters;
  const isWanted = ({ id, info }: Room) => id === channelId || info.displayId === displayId || !(channelId || displayId);

  /** The lucky bag that led here, or the gift. */
  function openGoal() {
    const { redPacketId, present } = parameters;
    if (redPacketId) void openPage('red_packet_open', { redPacketId, roomId: currentRoomId.peek() });
    if (present !== undefined) void openPage('channel/present', { present });
  }

  /** Who doesn't get in finds themselves where they were: in the room from which they looked at this one, perhaps. */
  function giveUp() {
    const here = currentRoomId.peek();
    if (here && here === parameters.from_room) void openRoomByLink(here);
    else page.close();
  }

  async function enter() {
    const room = currentRoom.peek();
    if (room && isWanted(room)) return openGoal();
    if (!(channelId || displayId)) return page.close();
    const request: JoinRequest = {
      channelId,
      displayId,
      source: parameters.channel_source,
      shortLivedToken: parameters.short_lived_token,
      inviterUid: parameters.invite_uid,
      followUid: parameters.follow_user_id,
      fromFunction: parameters.join_from,
      reportExtraInfo: toldByList(parameters),
    };
    failure.value = '';
    try {
      await joinChannel(request);
      if (page.scope.ended)
        void leaveChannel(); // the person has thought better of it
      else openGoal();
    } catch (error) {
      if (page.scope.ended) return;
      if (!isLocked(error))
        failure.value = (error instanceof ServiceError && requestErrorText(error)) || lookupMessage('tips_network_error');
      else if (await askPassword((password) => joinChannel({ ...request, password }))) openGoal();
      else giveUp();
    }
  }

  useLayoutEffect(() => void enter(), []);
  useSignalEffect(() => {
    const room = currentRoom.value;
    // On the way from one room to another the person is still in the old one, and leaves it before they are in the new.
    if (room) wasInside.current = isWanted(room);
    else if (wasInside.current) queueMicrotask(() => page.close());
  });
  const room = currentRoom.value;
  return { room: room && isWanted(room) ? room : undefined, failure, enter, giveUp };
}
