import type { MessageInitShape } from '@bufbuild/protobuf';
import { mentionPlainText } from '#core/mentions';
import { encodeRouteParam } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { myUserInfo } from '#features/account';
import { fetchGroupInfo, groups } from '#features/groups/groups';
import { coverOf } from '#features/posts/cover';
import { lookupMessage } from '#l10n';
import type { ChampionGameInviteSchema } from '#proto/messenger/champion_pb';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { CommonShareMessageV2ShareType } from '#proto/messenger/shares_pb';
import { Share, type ShareOriginSchema } from '#proto/share/share_pb';
import type { PostInfo } from '#proto/ugc/post_pb';
import { avatarUrl } from '#ui/pictures/addresses';

type Payload = MessageInitShape<typeof PayloadSchema>;
type Card = MessageInitShape<typeof ChampionGameInviteSchema>;

export type ShareContent =
  | { kind: 'room'; id: bigint; name: string }
  | { kind: 'post'; post: PostInfo }
  /** The person's own team for a tournament; who is in it changes meanwhile. */
  | { kind: 'team'; link: string; text: string; members: () => readonly bigint[]; capacity: number; card: Card }
  /** What somebody wrote or showed in a conversation. It stays in Vemo. */
  | { kind: 'message'; payload: Payload }
  /** A web page that the person came upon in the app */
  | { kind: 'page'; link: string; text: string; picture: string; time?: string; activityId?: string };

/** What can leave Vemo: also an invitation to come and play with the person */
export type OutsideContent = Exclude<ShareContent, { kind: 'message' }> | { kind: 'invitation' } | { kind: 'group'; id: bigint };

/** What a conversation shows of it. */
export function sharePayload(content: ShareContent): Payload {
  switch (content.kind) {
    case 'room':
      return { content: { case: 'channelShareMessage', value: { channelId: content.id, channelName: content.name } } };
    case 'post':
      return postPayload(content.post);
    case 'team':
      return { content: { case: 'championGameInvite', value: content.card } };
    case 'page':
      return pagePayload(content);
    case 'message':
      return content.payload;
  }
}

function postPayload({ id, creator, attachments, content: text }: PostInfo): Payload {
  const cover = coverOf(attachments);
  const data = {
    creatorUid: String(creator?.uid ?? ''),
    creatorNickName: creator?.nickname ?? '',
    ...(cover && { imageType: cover.isFilm ? '2' : '0' }),
  };
  return {
    content: {
      case: 'commonShareMessage',
      value: { content: mentionPlainText(text), imageUrl: cover?.address ?? '', actionUrl: `ombrel://ugcPost?postId=${id}`, data },
    },
  };
}

/** How the time of an activity is written, below what it is */
const small = { fontSize: 10, fontColor: 0x801d2d46, fontWeight: 3 };

function pagePayload({ link, text, picture, time, activityId }: Extract<ShareContent, { kind: 'page' }>): Payload {
  const url = /^\/(?!\/)/.test(picture) ? picture : 'default';
  const said = text || lookupMessage('default_share_activity_desc');
  return {
    content: {
      case: 'commonShareMessageV2',
      value: {
        shareType: CommonShareMessageV2ShareType.ACTIVITY,
        content: [
          { content: { case: 'image', value: { url } } },
          { content: { case: 'text', value: { content: said } } },
          ...(time ? [{ content: { case: 'text', value: { content: time } } as const, textStyle: small }] : []),
        ],
        action: { url: `ombrel://webview?url=${encodeRouteParam(link)}`, data: activityId ? { activityId } : {} },
      },
    },
  };
}

/** The text and the link that go to another app. */
export async function outsideShare(content: OutsideContent): Promise<{ text: string; url: string }> {
  const user = myUserInfo.peek()?.nickname ?? '';
  switch (content.kind) {
    case 'invitation': {
      const url = await linkTo({ case: 'uid', value: currentUserId.peek() });
      return { text: lookupMessage('share_third_party_text_invite_friends'), url };
    }
    case 'post': {
      const text = mentionPlainText(content.post.content) || lookupMessage('share_third_party_description_share_post');
      return { text, url: await linkTo({ case: 'postId', value: content.post.id }) };
    }
    case 'group': {
      const text = lookupMessage('share_third_party_text_invite_group', { user, link: '' });
      return { text, url: await linkTo({ case: 'groupId', value: content.id }) };
    }
    case 'room': {
      const text = lookupMessage('share_third_party_text_share_room', { user, room: content.name, link: '' });
      return { text, url: await linkTo({ case: 'channelId', value: content.id }) };
    }
    default:
      return { text: content.text, url: content.link };
  }
}

/** Somebody outside has the way into this room now: the service leaves it to those who are called. */
export async function noteCalled({ id, name }: { id: bigint; name: string }): Promise<void> {
  const shareOrigin = { origin: { case: 'channelId' as const, value: id }, sharedBy: currentUserId.peek() };
  await unaryCall(Share.method.getShareLink, { shareOrigin, shareDesc: name }, { silent: true });
}

async function linkTo(origin: MessageInitShape<typeof ShareOriginSchema>['origin']): Promise<string> {
  const { link } = await unaryCall(Share.method.getShareLink, { shareOrigin: { origin, sharedBy: currentUserId.peek() } });
  return new URL(link, location.origin).href;
}

/** People and groups show their face, name and number in other apps. Nothing for all else, which has a picture behind its link. */
export async function cardOf(content: OutsideContent): Promise<File | undefined> {
  const { drawShareCard } = await import('./shareCard');
  if (content.kind === 'invitation') {
    const { uid = 0n, nickname = '', username = '' } = myUserInfo.peek() ?? {};
    return drawShareCard({ face: avatarUrl('user', uid, ''), name: nickname, detail: `ID ${username}` });
  }
  if (content.kind !== 'group') return undefined;
  const { name, memberNumber } = groups.peek().get(content.id) ?? (await fetchGroupInfo(content.id));
  return drawShareCard({ face: avatarUrl('group', content.id, ''), name, detail: `👥 ${memberNumber || 1}` });
}
