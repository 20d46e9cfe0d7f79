/*
 * Loads what surrounds the party lists and keeps it in signals: quick match cards and banners in
 * one group, the own room and the followed ones in the other. Each factory returns its signals
 * with the functions that fill them, and calling it loads nothing yet. Answers pass through
 * `showLastVisitFirst` under a name of their own, and its callback writes the signals that the
 * page and its header read.
 */
import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import type { Banner } from '#proto/topic_channel/banners_pb';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import {
  GetHomePageHeaderInfoRespSchema,
  GetHomePagePartyInfoRespSchema,
  GetHomePageHeaderInfoReqRequestInfo as HeaderPart,
} from '#proto/topic_channel/home_page_pb';
import { type TopicChannelItem, TopicChannelItemSchema } from '#proto/topic_channel/room_pb';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import {
  type GetMyChannelInfoResp,
  GetMyChannelInfoRespSchema,
  GetRelatedChannelListRespSchema,
  GetRelatedChannelListReqListType as Related,
  TopicChannel,
} from '#proto/topic_channel/topic_channel_pb';
import { showLastVisitFirst } from '../lastVisit';

const headerParts = [HeaderPart.ENTERTAINMENT_BANNER, HeaderPart.QUICK_MATCH_TAB_ENTER_ROOM_V3];
const timeoutMs = 30_000;
const FAVOURITES_SHOWN = 20;

/** The ways into a room with one tap, and the banners above and among the lists. */
export function createEntrances() {
  const cards = signal<readonly TabInfo[]>([]);
  const banners = signal<readonly Banner[]>([]);
  const innerBanners = signal<readonly Banner[]>([]);

  const loadCards = () =>
    showLastVisitFirst(
      'cards',
      GetHomePagePartyInfoRespSchema,
      () => unaryCall(TopicChannel.method.getHomePagePartyInfo, { displayScenes: DisplayScenes.APP_ENTERTAINMENT_TAB_HEADER_V5 }),
      ({ quickJoinTabList }) => {
        // An empty answer leaves the cards as they are, so a filled row doesn't fall back to its
        // blank place. Banners below are different: an empty list does clear them.
        if (quickJoinTabList.length) cards.value = quickJoinTabList;
      },
    );
  const loadBanners = () =>
    showLastVisitFirst(
      'header',
      GetHomePageHeaderInfoRespSchema,
      () => unaryCall(TopicChannel.method.getHomePageHeaderInfo, { requestInfo: headerParts }),
      (header) => {
        banners.value = header.bannerList;
        innerBanners.value = header.innerBannerList;
      },
    );
  // `allSettled` lets cards and banners fail apart from each other, and the promise itself doesn't
  // reject. `loadCards` is also handed out alone, for when the banners needn't be asked for again.
  const load = () => Promise.allSettled([loadCards(), loadBanners()]);
  return { cards, banners, innerBanners, loadCards, load };
}

/**
 * Copies the fields that both messages share into a list item, so that the own room can be drawn
 * and opened like any other. Fields not named here keep their defaults.
 */
const itemOf = ({ channelInfo, tabInfo, ownerInfo, hotValue, music, video, avatarObjectKey }: GetMyChannelInfoResp) =>
  create(TopicChannelItemSchema, { channelInfo, tabInfo, ownerInfo, hotValue, music, video, avatarObjectKey });

/** The person's own room, and those that they follow. */
export function createOwnRooms() {
  const ownRoom = signal<TopicChannelItem | undefined>(undefined);
  const favourites = signal<readonly TopicChannelItem[]>([]);
  // Unlike `load` above, this rejects as soon as one of the two fails, so callers have to handle
  // that. The other request isn't stopped and still fills its signal.
  const load = () =>
    Promise.all([
      showLastVisitFirst(
        'own_room',
        GetMyChannelInfoRespSchema,
        () => unaryCall(TopicChannel.method.getMyChannelInfo, {}, { silent: true, timeoutMs }),
        (own) => {
          // An answer without a channel id means that there is no own room. Writing undefined also
          // clears a room shown earlier, which lets `MyRooms` offer to create one.
          ownRoom.value = own.channelInfo?.channelId ? itemOf(own) : undefined;
        },
      ),
      showLastVisitFirst(
        'favourites',
        GetRelatedChannelListRespSchema,
        () => unaryCall(TopicChannel.method.getRelatedChannelList, { count: FAVOURITES_SHOWN, listType: Related.FOLLOWING }, { timeoutMs }),
        (followed) => {
          favourites.value = followed.items;
        },
      ),
    ]);
  return { ownRoom, favourites, load };
}
