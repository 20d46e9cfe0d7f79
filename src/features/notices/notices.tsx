import { pushRouteLink, routeStackContains, topPage } from '#core/pages';
import { parseLink } from '#core/pages/links';
import { subscribePush } from '#core/push';
import { type Scope, setScopedTimeout } from '#core/scope';
import { isForeground } from '#platform/foreground';
import { showSystemNotice } from '#platform/systemNotice';
import { InAppNotificationSchema } from '#proto/offline_push/offline_push_pb';
import { showBanner } from '#ui/overlay/banner';
import { avatarUrl } from '#ui/pictures/addresses';
import { NoticeCard } from './NoticeCard';
import { soundNews } from './sound';
import { wantsBanner } from './wanted';

const SHOWN_MS = 4000;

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
  subscribePush(
    InAppNotificationSchema,
    (notice) => {
      if (!isForeground.peek()) {
        const link = notice.actionUrl.replace('ombrel://', '');
        const icon = notice.iconUrl || avatarUrl('user', notice.uid, '');
        return void showSystemNotice({ title: notice.title, body: notice.content, icon, tag: notice.actionUrl, link });
      }
      if ('only_show_in_notify_bar' in notice.data) return;
      soundNews();
      if (isBeforeThem(notice.actionUrl) || routeStackContains('channel_video_1v1') || !wantsBanner()) return;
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
