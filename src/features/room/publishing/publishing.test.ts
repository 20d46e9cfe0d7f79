/*
 * Runs the publishing of a room against a connected test service with its own database. The first
 * test follows one room through publishing, cancelling and locking; the second joins the same room
 * three times to see when it publishes itself. Much arrives by push, hence the many waits with
 * `until`.
 */
import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { Profile } from '#proto/profile/profile_pb';
import { PublishChannelRespPublishResult as Result, TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { createRoom } from '#server/room/rooms';
import { callAs, signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { joinChannel, leaveChannel } from '../entry/joining';
import { updateRoom } from '../settings/updateRoom';
import { wishCompany } from './wish';

/**
 * Shared by both tests, so each signs in people and creates a room of its own.
 */
const service = await connectToService();

test('a published room comes first in the lists, until it is locked', async () => {
  const owner = signedInPerson(service);
  const channelId = createRoom(service, { ownerUid: owner.uid, name: 'Squad', tabId: 202 });
  const guests = callAs(service, TopicChannel, signedInPerson(service).token);
  // Asks as another person, since what counts is what strangers get to see.
  const firstRoom = async () => {
    const { channelItemList } = await guests.listTopicChannel({ list: { case: 'recommendationList', value: { tabId: 202 } } });
    return channelItemList[0]?.channelInfo?.channelId;
  };
  startSession(owner.uid, owner.token);
  const room = await joinChannel({ channelId });
  const { publishing, chat, info } = room;
  // `more` must have arrived first: when it does, publishing.ts sets both countdowns from it and
  // would overwrite those of an earlier publish.
  await until(() => expect(room.isConnected.value && info.more.value).toBeTruthy());
  expect(publishing.mayPublish.value).toBe(true);

  const publication = { tabId: 202, secondaryTabIds: [], channelName: 'Two more, please' };
  expect(await publishing.publish(publication)).toBe(Result.OK);
  expect(await firstRoom()).toBe(channelId);
  // Leaves room for the seconds that pass while the test runs.
  expect(publishing.shownFor.value).toBeGreaterThan(200);

  for (let tap = 0; tap < 2; tap++) await publishing.cancel(); // the second one must not hide the room
  await until(() => expect(publishing.shownFor.value).toBe(0));
  expect(await firstRoom()).toBe(channelId);
  // Removes the pause along with the publication; otherwise the next call would be answered with
  // IN_COUNTDOWN, as at the end of this test.
  service.database.run('DELETE FROM room_publication');
  expect(await publishing.publish(publication)).toBe(Result.OK);

  await updateRoom(channelId, { password: '1234' });
  // Nobody calls cancel here: locking makes the service push the end of the publication.
  await until(() => expect(publishing.shownFor.value).toBe(0));
  const notices = () => chat.lines.value.flatMap(({ content }) => (content.case === 'notice' ? content.value.about : []));
  await until(() => expect(notices()).toContain('publishingStopped'));
  // A pause is running as well, yet the lock is what gets reported.
  expect(await publishing.publish(publication)).toBe(Result.PRIVACY);
  await updateRoom(channelId, { password: '' });
  // With the lock gone, the pause from the earlier publication comes to light.
  expect(await publishing.publish(publication)).toBe(Result.IN_COUNTDOWN);
  expect(publishing.pausedFor.value).toBeGreaterThan(0);
});

test('the own room of who has looked in vain calls for company by itself, once they let it be seen', async () => {
  const owner = signedInPerson(service, {}, { profile: Profile });
  const channelId = createRoom(service, { ownerUid: owner.uid, name: 'Squad', tabId: 202 });
  const showRooms = (isOn: boolean) => {
    const choice = { case: 'boolChoice', value: { isOn } } as const;
    return owner.profile.setPrivacySetting({ privacySettingList: [{ privacyType: { typ: PrivacyTypeTyp.SHOW_CHANNEL_IN_HOME }, choice }] });
  };
  startSession(owner.uid, owner.token);
  await showRooms(false);
  // Has to precede joining, because the wish is taken as soon as the room's details arrive.
  wishCompany(channelId);
  const hidden = await joinChannel({ channelId });
  // The room tried to publish itself and was refused, so the tip is offered instead.
  await until(() => expect(hidden.publishing.isTipShown.value).toBe(true));
  const publication = { tabId: 202, secondaryTabIds: [], channelName: 'Squad' };
  expect(await hidden.publishing.publish(publication)).toBe(Result.PRIVACY);
  await leaveChannel();

  await showRooms(true);
  wishCompany(channelId);
  const { publishing } = await joinChannel({ channelId });
  // Now the same attempt succeeds, and the tip appears together with the running call.
  await until(() => expect(publishing.shownFor.value).toBeGreaterThan(200));
  expect(publishing.isTipShown.value).toBe(true);
  await leaveChannel();

  // The call from the last visit is still running. The wish is used up without publishing anew, so
  // no tip is shown.
  wishCompany(channelId);
  const again = await joinChannel({ channelId });
  await until(() => expect(again.info.more.value).toBeTruthy());
  await until(() => expect(again.publishing.shownFor.value).toBeGreaterThan(200));
  expect(again.publishing.isTipShown.value).toBe(false);
});
