/*
 * Lets the owner or a super admin call for company in a room, and end that call. Publishing passes
 * its checks first, then changes name, kind, listing and the publication row in one transaction,
 * and calls followers once that is done. The row in room_publication holds two moments: until when
 * the call runs, and from when another may be made. Cancelling works on the same row, or takes the
 * room off the lists when no call runs.
 */
import { create } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { ChannelInfoSchema } from '#proto/core/channel_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { PublishChannelRespPublishResult as Result, TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { roomTabOf } from '#server/configuration/tabs';
import { showsRooms } from '#server/profile/privacy';
import { sayInRoom } from '#server/room/chat';
import { roleOf } from '#server/room/rights';
import { hasFeature, type Room, roomOf } from '#server/room/rooms';
import { changeSettings, Named } from '#server/room/settings';
import { setListed, switchTab } from './ownRoom';
import { callPlayers } from './playerCalls';
import { endPublication, publicationOf, seconds } from './publication';

const SHOWN_MS = 5 * 60_000;
/**
 * Shorter than SHOWN_MS, so a call can be renewed after one minute while the former would run for
 * four more; the replaced row starts both times afresh.
 */
const PAUSE_MS = 60_000;
const calling: readonly ChannelAdminRole[] = [ChannelAdminRole.OWNER, ChannelAdminRole.SUPER_ADMIN];

const onlyOwner = () => refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the owner of the room can do this');

function needRightToCall(service: Service, room: Room, uid: bigint): void {
  if (!calling.includes(roleOf(service, room, uid))) throw onlyOwner();
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(TopicChannel.method.publishChannel, ({ channelId, tabId, secondaryTabIds, channelName }, context) => {
    const uid = callerOf(context);
    const room = roomOf(service, channelId);
    needRightToCall(service, room, uid);
    const isHidden = !showsRooms(service, room.owner_uid);
    // When the owner's privacy hides their rooms, a super admin is refused with an error, while
    // the owner goes on to the next line and gets PRIVACY as an answer.
    if (isHidden && uid !== room.owner_uid) throw onlyOwner();
    if (isHidden || room.password) return { publishResult: Result.PRIVACY };
    // Rounded up to whole seconds, so 1 ms left still gives 1, and zero means that the pause is
    // over.
    const { countdown } = publicationOf(service, channelId);
    if (countdown) return { publishResult: Result.IN_COUNTDOWN, countdown };
    database.transaction(() => {
      if (channelName.trim()) changeSettings(service, room, uid, Named.name, create(ChannelInfoSchema, { name: channelName }));
      const tab = roomTabOf(tabId);
      // An id without a tab leaves the kind of room alone, and the call goes out all the same.
      if (tab) switchTab(service, room, tab, secondaryTabIds);
      setListed(service, channelId, true);
      database.run('INSERT OR REPLACE INTO room_publication VALUES (?, ?, ?)', [channelId, now() + SHOWN_MS, now() + PAUSE_MS]);
    });
    // Read again, as the name and tab in room may be outdated and both go into the invitation.
    callPlayers(service, roomOf(service, channelId));
    if (hasFeature(roomOf(service, channelId), 'outsideGame')) {
      const text = named('We look for players. Take a seat!', languageOf(context));
      sayInRoom(service, channelId, uid, { content: { case: 'officialConveneText', value: { text, conveneId: channelId } } });
    }
    return { publishResult: Result.OK, countdown: seconds(PAUSE_MS), lifeCountdown: seconds(SHOWN_MS) };
  });
  router.rpc(TopicChannel.method.cancelPublishChannel, ({ channelId }, context) => {
    needRightToCall(service, roomOf(service, channelId), callerOf(context));
    // Who ends a call for company keeps the room where it was; without one, they want it to be found by friends alone.
    if (publicationOf(service, channelId).life) endPublication(service, channelId);
    else setListed(service, channelId, false);
    return {};
  });
}
