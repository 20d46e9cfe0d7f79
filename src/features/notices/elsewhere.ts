import { currentPageName, topPage } from '#core/pages';
import { currentHomeTab } from '#core/pages/home';
import { parseLink } from '#core/pages/links';
import { popsUp } from '#features/games/invitations/invitation';
import { currentRoomId } from '#features/room';
import { type InAppNotification, PushType } from '#proto/offline_push/offline_push_pb';

/** Whoever is here finds these where they belong: a dot points there. */
const quiet: ReadonlySet<PushType> = new Set([
  PushType.PUSH_TYPE_INTERACTIVE_ATTITUDE,
  PushType.PUSH_TYPE_PLAYMATE_REFRESH,
  PushType.PUSH_TYPE_GAME_INVITE,
  PushType.PUSH_TYPE_GAME_RADAR,
  PushType.PUSH_TYPE_BOTTLE_IM_TEXT,
  PushType.PUSH_TYPE_BOTTLE_IM_AUDIO,
  PushType.PUSH_TYPE_BOTTLE_IM_FRIEND_INVITE,
  PushType.PUSH_TYPE_VISITOR_NEW_VISITOR,
  PushType.PUSH_TYPE_PLAYMATE_POST,
]);
/** What the house has to tell doesn't disturb people in rooms. */
const ofTheHouse: ReadonlySet<PushType> = new Set([PushType.PUSH_TYPE_OPERATION_BACKGROUND, PushType.PUSH_TYPE_FIREBASE_MANAGER_2]);
const ofChats: ReadonlySet<PushType> = new Set([
  PushType.PUSH_TYPE_IM_TEXT,
  PushType.PUSH_TYPE_IM_AUDIO,
  PushType.PUSH_TYPE_IM_IMAGE,
  PushType.PUSH_TYPE_IM_GAME_INVITE,
  PushType.PUSH_TYPE_IM_SHARE_CHANNEL,
  PushType.PUSH_TYPE_IM_SHARE_TEAM,
  PushType.PUSH_TYPE_IM_SHARE_ROOM,
  PushType.PUSH_TYPE_GROUP_BECOME_ADMIN,
  PushType.PUSH_TYPE_GROUP_APPLICATION_PASS,
  PushType.PUSH_TYPE_GROUP_IM,
  PushType.PUSH_TYPE_GROUP_AT,
  PushType.PUSH_TYPE_IM_EMOJI,
  PushType.PUSH_TYPE_IM_TAP_WANTED_POST,
  PushType.PUSH_TYPE_IM_GIFT,
]);

/** Whether the person learns of it in another way. */
export const isToldElsewhere = ({ pushType, data }: InAppNotification): boolean =>
  quiet.has(pushType) ||
  'only_show_in_notify_bar' in data ||
  (pushType === PushType.PUSH_TYPE_IM_GAME_INVITE && popsUp(Number(data.source))) ||
  (ofTheHouse.has(pushType) && currentRoomId.peek() > 0n);

/**
 * Whether the person is on the page that it leads to, or has the list of chats before them in which it stands. What the
 * link says beyond the page, such as where in it, doesn't count.
 */
export function isBeforeThem({ pushType, actionUrl }: InAppNotification): boolean {
  if (ofChats.has(pushType) && currentPageName.peek() === 'main' && currentHomeTab.peek() === 'message') return true;
  const { name, parameters } = parseLink(actionUrl);
  const top = topPage.peek();
  const own = top?.parameters ?? {};
  return top?.name === name && Object.entries(parameters).every(([key, value]) => !(key in own) || own[key] === value);
}
