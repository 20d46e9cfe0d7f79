import { randomUUID } from 'node:crypto';
import { InAppNotificationSchema, type PushType } from '#proto/offline_push/offline_push_pb';
import { limitPerService } from '#server/base/limits';
import type { Service } from '#server/base/service';
import { follows, isBlockBetween } from '#server/contacts/follows';
import { userInfoOf } from '#server/profile/people';
import { wantsNotice } from '#server/profile/wantedNotices';
import { isAway, tellDevices } from './news';

interface Notice {
  type: PushType;
  /** Who has done something that concerns the other */
  by: bigint;
  /** What they did, in a language such as "pt-BR" */
  text: (language: string) => string;
  /** Where a tap leads */
  link: string;
  /** The address of what it is about, in place of who did it */
  picture?: string;
  /** What else the notice shows */
  data?: (language: string) => Record<string, string>;
  /** For how long it is worth telling somebody who has closed the app; a day, if nothing is said */
  seconds?: number;
}

/** So many times a day somebody may show up over another's page who doesn't follow them. */
const strangersNotices = limitPerService(10, 24 * 60);

/**
 * Tells somebody of what concerns them: for a moment over whatever they look at, or among the notices of their device while the
 * app is closed. Nothing comes across a block, and no stranger fills the screen.
 */
export function notify(service: Service, uid: bigint, { type, by, text, link, picture, data, seconds }: Notice): void {
  const isHere = service.isConnected(uid);
  if (uid === by || !(isHere || isAway(service, uid)) || !wantsNotice(service, uid, type) || isBlockBetween(service, by, uid)) return;
  if (!follows(service, uid, by) && !strangersNotices(service).takes(`${by} ${uid}`)) return;
  const { language = '' } = userInfoOf(service, uid);
  const { nickname: title = '' } = userInfoOf(service, by);
  const content = text(language);
  if (!isHere) {
    tellDevices(service, uid, { title, body: content, icon: picture ?? `/avatar/user/${by}`, tag: link, link, seconds });
    return;
  }
  service.pushToUser(uid, InAppNotificationSchema, {
    id: randomUUID(),
    uid: by,
    title,
    content,
    actionUrl: link,
    iconUrl: picture,
    pushType: type,
    data: data?.(language),
  });
}
