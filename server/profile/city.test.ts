/*
 * Checks that a profile seen by somebody else gives away the city alone, though its owner sent a
 * street address and coordinates.
 */
import { expect, test } from 'vitest';
import { Profile } from '#proto/profile/profile_pb';
import { signedInPerson, useService } from '#server/testing';

const service = await useService();
const newPerson = () => signedInPerson(service, {}, { profile: Profile });

test('others learn in which city somebody is, and not the house', async () => {
  const [ana, ben] = [newPerson(), newPerson()];
  const placeMark = { cityName: 'Jakarta', name: '5, Garden Street', latitude: -6.2, longitude: 106.8 };
  await ana.profile.updateLBS({ placeInfo: { placeName: 'Home', placeMark } });
  const { userInfo } = await ben.profile.getProfile({ user: { case: 'uid', value: ana.uid } });
  // Even the owner's own label "Home" is replaced by the city, while the address is emptied and
  // the coordinates are zeroed.
  expect(userInfo?.placeInfo).toMatchObject({ placeName: 'Jakarta', placeMark: { name: '', latitude: 0, longitude: 0 } });
});
