import { currentPageName, pushRouteLink, routeStackContains, topPage } from '#core/pages';
import { parseLink } from '#core/pages/links';
import { subscribePush } from '#core/push';
import { type Scope, setScopedTimeout } from '#core/scope';
import { isForeground } from '#platform/foreground';
import { showSystemNotice } from '#platform/systemNotice';
import { InAppNotificationSchema, PushType } from '#proto/offline_push/offline_push_pb';
import { showBanner } from '#ui/overlay/banner';
import { avatarUrl } from '#ui/pictures/addresses';
import { NoticeCard } from './NoticeCard';
import { soundNews } from './sound';
import { wantsBanner } from './wanted';

const SHOWN_MS = 4000;

/** Whoever is here finds these where they belong: a dot points there. */
const quiet: ReadonlySet<PushType> = new Set([
  PushType.PUSH_TYPE_INTERACTIVE_ATTITUDE,
  PushType.PUSH_TYPE_PLAYMATE_REFRESH,
  PushType.PUSH_TYPE_GAME_INVITE,
  PushType.PUSH_TYPE_BOTTLE_IM_TEXT,
  PushType.PUSH_TYPE_BOTTLE_IM_AUDIO,
  PushType.PUSH_TYPE_BOTTLE_IM_FRIEND_INVITE,
  PushType.PUSH_TYPE_VISITOR_NEW_VISITOR,
  PushType.PUSH_TYPE_PLAYMATE_POST,
]);
/** So many notices are known again when they come once more. */
const KNOWN = 12;

/** Whether the person is on the page that a link leads to. What the link says beyond that, such as where in it, doesn't count. */
function isBeforeThem(link: string): boolean {
  const { name, parameters } = parseLink(link);
  const top = topPage.peek();
  const own = top?.parameters ?? {};
  return top?.name === name && Object.entries(parameters).every(([key, value]) => !(key in own) || own[key] === value);
}

/** Tells what others have just done that concerns the person, over whatever they look at, and among the notices of the device when they look elsewhere. */
export function showNotices(scope: Scope): void {
  let hide = () => {};
  let known: readonly string[] = [];
  subscribePush(
    InAppNotificationSchema,
    (notice) => {
      if (!isForeground.peek()) {
        const link = notice.actionUrl.replace('ombrel://', '');
        const icon = notice.iconUrl || avatarUrl('user', notice.uid, '');
        return void showSystemNotice({ title: notice.title, body: notice.content, icon, tag: notice.actionUrl, link });
      }
      if (known.includes(notice.id) || quiet.has(notice.pushType) || 'only_show_in_notify_bar' in notice.data) return;
      known = [...known, notice.id].filter(Boolean).slice(-KNOWN);
      const isSeen = isBeforeThem(notice.actionUrl);
      if (!isSeen || currentPageName.peek() !== 'chat') soundNews(); // who reads a conversation hears nothing of it
      if (isSeen || routeStackContains('channel_video_1v1') || !wantsBanner()) return;
      hide();
      const close = showBanner(() => (
        <NoticeCard key={notice.id} notice={notice} onOpen={() => void pushRouteLink(notice.actionUrl)} close={close} />
      ));
      hide = close;
      setScopedTimeout(scope, close, SHOWN_MS);
    },
    scope,
  );
}
