import { randomUUID } from 'node:crypto';
import { InAppNotificationSchema, type PushType } from '#proto/offline_push/offline_push_pb';
import { userInfoOf } from './profile/people';
import { wantsNotice } from './profile/wantedNotices';
import type { Service } from './service';

interface Notice {
  type: PushType;
  /** Who has done something that concerns the other */
  by: bigint;
  /** What they did, in a language such as "pt-BR" */
  text: (language: string) => string;
  /** Where a tap leads */
  link: string;
}

/** Tells somebody who has the app open of what concerns them. It shows for a moment, over whatever they look at. */
export function notify(service: Service, uid: bigint, { type, by, text, link }: Notice): void {
  if (uid === by || !service.isConnected(uid) || !wantsNotice(service, uid, type)) return;
  const { language = '' } = userInfoOf(service, uid);
  service.pushToUser(uid, InAppNotificationSchema, {
    id: randomUUID(),
    uid: by,
    title: userInfoOf(service, by).nickname,
    content: text(language),
    actionUrl: link,
    pushType: type,
  });
}
