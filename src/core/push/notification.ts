import { Badge, type InAppNotification, type NotifyGroup, type PushType } from '#proto/offline_push/offline_push_pb';

/** A notice from the server that the app may show as a banner: "Lina follows you". */
export interface PushNotification {
  /** Whom it is about; 0n when it is about nobody. */
  readonly uid: bigint;
  readonly type: PushType;
  readonly group: NotifyGroup;
  readonly notifyGroupId: bigint;
  readonly title: string;
  readonly content: string;
  readonly iconUrl: string;
  /** The link that a tap opens */
  readonly link: string;
  /** The same for each repetition of one notice; empty when it doesn't matter */
  readonly seq: string;
  readonly style: string;
  readonly inAppContent: string;
  readonly onlyShowInNotifyBar: boolean;
  /** The person it is about works as a game companion. */
  readonly isFromCompanion: boolean;
  readonly data: Readonly<Record<string, string>>;
}

export function readNotification(message: InAppNotification): PushNotification {
  const { data } = message;
  const groupId = data.notify_group_id ?? '';
  return {
    uid: message.uid,
    type: message.pushType,
    group: message.group,
    notifyGroupId: /^-?\d+$/.test(groupId) ? BigInt(groupId) : 0n,
    title: message.title,
    content: message.content,
    iconUrl: message.iconUrl,
    link: message.actionUrl,
    seq: message.id,
    style: data.style ?? '',
    inAppContent: data.in_app_content ?? '',
    // The key alone says it, whatever its value.
    onlyShowInNotifyBar: 'only_show_in_notify_bar' in data,
    isFromCompanion: message.iconBadge?.rightBottom === Badge.Badge_AnchorWorkValidUser,
    data,
  };
}
