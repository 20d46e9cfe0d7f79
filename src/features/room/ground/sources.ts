/*
 * Turns the number that stands for a way into a room into two things: the join type that the
 * service gets, and the name that statistics use. Each has its own table, filled once and only
 * read afterwards. The first gathers several numbers under one type, so 2, 7, 25 and 55 all give
 * the fast match type, while the second has a different name for each of these four. The tables
 * don't cover the same numbers, and each lookup has its own answer for one that is absent, so a
 * new number has to be considered in both.
 */
import { JoinChannelType } from '#proto/channel/enums_pb';

/** Made a moment ago, with the form at home */
export const HOME_CREATE_ROOM = 66;

/** The ways into a room that the service tells apart. All others send no type. */
const types = new Map<number, JoinChannelType>([
  [0, JoinChannelType.JOIN_CHANNEL_TYPE_UNDEFINED],
  [1, JoinChannelType.JOIN_CHANNEL_TYPE_OTHER],
  ...[2, 7, 25, 55].map((source) => [source, JoinChannelType.JOIN_CHANNEL_TYPE_FAST_MATCH] as const),
  [3, JoinChannelType.JOIN_CHANNEL_TYPE_FOLLOW],
  ...[4, 8].map((source) => [source, JoinChannelType.JOIN_CHANNEL_TYPE_HOMEPAGE] as const),
  [5, JoinChannelType.JOIN_CHANNEL_TYPE_IM_INVITE],
  [11, JoinChannelType.JOIN_CHANNEL_TYPE_RADAR],
  [12, JoinChannelType.JOIN_CHANNEL_TYPE_SHARE],
  ...[21, 40].map((source) => [source, JoinChannelType.JOIN_CHANNEL_TYPE_HOMEPAGE_ROOM] as const),
  ...[34, 48].map((source) => [source, JoinChannelType.JOIN_CHANNEL_TYPE_IM_INVITE_V2] as const),
  [36, JoinChannelType.JOIN_CHANNEL_TYPE_IM_INVITE_WITH_PW],
  [42, JoinChannelType.JOIN_CHANNEL_TYPE_FOLLOW_PROFILE],
  [45, JoinChannelType.JOIN_CHANNEL_TYPE_FOLLOW_IN_CHAT],
  [49, JoinChannelType.JOIN_CHANNEL_TYPE_GROUP],
  ...[54, 57, 72].map((source) => [source, JoinChannelType.JOIN_CHANNEL_TYPE_FOLLOW_ONLINE] as const),
  ...[59, 60].map((source) => [source, JoinChannelType.JOIN_CHANNEL_TYPE_FOLLOW_GAMER_IN_ROOM] as const),
  [68, JoinChannelType.JOIN_CHANNEL_TYPE_WANTED],
  [69, JoinChannelType.JOIN_CHANNEL_TYPE_FOLLOW_NEARBY_LIST],
  [70, JoinChannelType.JOIN_CHANNEL_TYPE_FOLLOW_GROUP_ONLINE_MEMBER_LIST],
  [75, JoinChannelType.JOIN_CHANNEL_TYPE_FOLLOW_COMPANION],
  [76, JoinChannelType.JOIN_CHANNEL_TYPE_FLASHORDER],
  [77, JoinChannelType.JOIN_CHANNEL_TYPE_FOLLOW_PRO],
]);

/**
 * Undefined means that the number has no entry, as with `HOME_CREATE_ROOM`, 66. That is not the
 * same as source 0, which has an entry and gives `JOIN_CHANNEL_TYPE_UNDEFINED`, so callers have to
 * compare with undefined and not test for a falsy value.
 */
export const joinTypeOf = (source: number): JoinChannelType | undefined => types.get(source);

/** What statistics call each way into a room. */
// biome-ignore format: a table by number
const names: Readonly<Record<number, string>> = {
  0: 'invalid', 1: 'other', 2: 'game_tab_fast_match_in_room', 3: 'follow_in_room', 4: 'game_tab_room_list_in_room',
  5: 'im_invite_in_room', 6: 'room_sharing_card', 7: 'main_page_game_invite', 8: 'RELATED_PAGE_MY_ROOM', 11: 'radar_invited',
  12: 'share', 13: 'star_page_fast_match_in_room', 14: 'group_chat_in_room', 15: 'pros_playmate', 16: 'deep_link',
  17: 'nonorganic_in_room', 18: 'channel_float', 19: 'float_game_invite', 20: 'find_player', 21: 'partytab_roomlist_in_room',
  22: 'online_friend', 23: 'pop_up_to_official_room', 24: 'related_page_list_in_room', 25: 'game_tab_fast_match_turntable',
  27: 'room_page_hang_entrance', 28: 'related_page_recent_tab', 29: 'related_page_follow_tab', 30: 'im_tab_online_status',
  31: 'game_helper_recommend', 32: 'game_page_hang_entrance', 33: 'follow_lately_gamer', 34: 'game_invite_202',
  35: 'im_invite_and_wait', 36: 'im_invite_in_room', 37: 'enter_room_bottom_pop_up', 38: 'enter_room_upper_pop_up',
  39: 'group_invite_in_room', 40: 'entertainment_tab_room_list_in_room', 41: 'usercard_in_room', 42: 'homepage_state',
  43: 'opening_ad', 45: 'chat_page_state', 46: 'party_tab_fast_match', 47: 'teamwall_card', 48: 'group_invite_in_room',
  49: 'group_invite_in_room', 50: 'box_room_enter_click', 51: 'favorites_tab', 52: 'favorites_recently_tab',
  53: 'share_friend_invite_in_room', 54: 'online_friend_list', 55: 'push_fast_match_in_room', 56: 'online_favorite_room',
  57: 'online_following_list', 58: 'tournament', 59: 'gametab_gamers_in_room', 60: 'gamers_in_room_list', 61: 'gamers_in_room_home',
  62: 'push_gamers_girl_in_room', 63: 'gametab_roomlist_in_room', 64: 'partytab_roomlist_in_room', 65: 'gametab_fast_match_in_room',
  66: 'home_create_room', 67: 'gametab_fast_failmatch_in_room', 68: 'enter_room_home_teamwall', 69: 'follow_nearby_list',
  70: 'follow_group_online_memeber_list', 71: 'home_online_teammate', 72: 'home_online_teammate', 73: 'home_top_follow',
  75: 'playmate_detail_in_room', 77: 'home_anchor_dialog', 78: 'home_activity_channel',
};

/**
 * A number without a name is reported as its own digits: 66 gives 'home_create_room', 76 gives
 * '76'. The record's type promises a string for any number, so the compiler wouldn't point out a
 * gap if the fallback were dropped. Names can't be turned back into numbers, because some are
 * shared: 5 and 36 both give 'im_invite_in_room'.
 */
export const sourceName = (source: number): string => names[source] ?? String(source);
