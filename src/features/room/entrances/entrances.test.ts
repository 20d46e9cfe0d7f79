/*
 * Checks what entranceOf makes of an arrival. Small item lists are put together into one enter
 * event, which goes through entranceOf with a fixed order of wanted types, and what comes out is
 * compared. The setting for rides is shared state that entranceOf reads at each call, so the last
 * test has to turn it on again.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { ContributionType } from '#proto/channel/enums_pb';
import { ChannelOnlineEvent_EnterSchema, EnterToast } from '#proto/channel/presence_pb';
import { setShowsRides } from '../tools/effects';
import { entranceOf } from './entrances';

type Items = NonNullable<MessageInitShape<typeof ChannelOnlineEvent_EnterSchema>['enterItemList']>;

/**
 * The order is the preference: the first of these that the event carries decides. The welcome
 * banner isn't among them, so a VIP with plain and banner is matched by the common type and the
 * banner is picked up afterwards.
 */
const wanted = [EnterToast.ENTER_TOAST_RIDE, EnterToast.ENTER_TOAST_CONTRIBUTION, EnterToast.ENTER_TOAST_COMMON];
const plain: Items = [{ enterToastType: EnterToast.ENTER_TOAST_COMMON, item: { case: 'enterCommon', value: {} } }];
const banner: Items = [{ enterToastType: EnterToast.ENTER_TOAST_WELCOME_BANNER, item: { case: 'welcomeBanner', value: { url: 'vip' } } }];
const ride: Items = [{ enterToastType: EnterToast.ENTER_TOAST_RIDE, item: { case: 'enterRide', value: { ride: { url: 'swan' } } } }];
const gave = (contributionRank: number, contributionType = ContributionType.WEEK): Items => [
  {
    enterToastType: EnterToast.ENTER_TOAST_CONTRIBUTION,
    item: { case: 'enterContribution', value: { contributionType, contributionRank } },
  },
];

/**
 * An arrival that isn't celebrated gives undefined, which becomes three undefined fields here.
 */
const celebrated = (enterItemList: Items) => {
  const { ride, banner, place } = entranceOf(create(ChannelOnlineEvent_EnterSchema, { enterItemList }), wanted) ?? {};
  return { ride, banner, place };
};

test.each([
  ['who just comes in', plain, {}],
  ['a VIP', [...plain, ...banner], { banner: 'vip' }],
  ['a VIP who rides', [...plain, ...ride, ...banner], { ride: 'swan', banner: 'vip' }],
  ['who gave much', [...plain, ...gave(2)], { place: 2 }],
  ['who gave less than three others', [...plain, ...gave(4)], {}],
  ['who gave much today only', [...plain, ...gave(1, ContributionType.DAY)], {}],
])('%s', (_, items, shown) => {
  expect(celebrated(items)).toEqual({ ride: undefined, banner: undefined, place: undefined, ...shown });
});

test('who is new is celebrated for coming at all', () => {
  // With plain items only newUser keeps entranceOf from giving undefined, hence undefined and not
  // false for the second.
  const comes = (newUser: boolean) => entranceOf(create(ChannelOnlineEvent_EnterSchema, { newUser, enterItemList: plain }), wanted)?.isNew;
  expect([comes(true), comes(false)]).toEqual([true, undefined]);
});

test('whoever wants to see no rides sees the banner alone', () => {
  setShowsRides(false);
  // The ride type still matches, but its animation is withheld: alone it leaves nothing to show,
  // with a banner the banner remains.
  expect([celebrated(ride).ride, celebrated([...ride, ...banner])]).toEqual([undefined, { banner: 'vip', ride: undefined }]);
  setShowsRides(true);
});
