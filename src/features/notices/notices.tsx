import { currentPageName, pushRouteLink, routeStackContains, withQuery } from '#core/pages';
import { subscribePush } from '#core/push';
import type { Scope } from '#core/scope';
import { showTeamNews } from '#features/championship/match/teamNews';
import { isForeground } from '#platform/foreground';
import { showSystemNotice } from '#platform/systemNotice';
import { type InAppNotification, InAppNotificationSchema, PushType } from '#proto/offline_push/offline_push_pb';
import { showNotice } from '#ui/overlay/banner';
import { avatarUrl } from '#ui/pictures/addresses';
import { isBeforeThem, isToldElsewhere } from './elsewhere';
import { NoticeCard } from './NoticeCard';
import { soundNews } from './sound';
import { wantsBanner } from './wanted';

/** So many notices are known again when they come once more. */
const KNOWN = 12;

/** Whoever is called into a room comes as the guest of who has called them. */
function linkOf({ actionUrl, pushType, uid }: InAppNotification): string {
  if (!actionUrl || pushType !== PushType.PUSH_TYPE_IM_SHARE_CHANNEL) return actionUrl;
  return withQuery(actionUrl, 'channel_source=48', `invite_uid=${uid}`);
}

/** Tells what others have just done that concerns the person, over whatever they look at, and among the notices of the device when they look elsewhere. */
export function showNotices(scope: Scope): void {
  let latest = scope.child('no notice');
  let known: readonly string[] = [];
  subscribePush(
    InAppNotificationSchema,
    (notice) => {
      const { id, uid, title, content, actionUrl, iconUrl, data } = notice;
      const link = linkOf(notice);
      if (!isForeground.peek()) {
        const icon = iconUrl || avatarUrl('user', uid, '');
        return void showSystemNotice({ title, body: content, icon, tag: actionUrl, link: link.replace('ombrel://', '') });
      }
      if (known.includes(id) || isToldElsewhere(notice)) return;
      known = [...known, id].filter(Boolean).slice(-KNOWN);
      if (data.style?.includes('champion')) return showTeamNews(scope, content, title);
      const isSeen = isBeforeThem(notice);
      if (!isSeen || currentPageName.peek() !== 'chat') soundNews(); // who reads a conversation hears nothing of it
      if (isSeen || routeStackContains('channel_video_1v1') || !wantsBanner()) return;
      latest.end();
      latest = scope.child('notice');
      const open = () => void pushRouteLink(link);
      void showNotice((close) => <NoticeCard key={id} notice={notice} onOpen={open} close={close} />, { about: latest });
    },
    scope,
  );
}
