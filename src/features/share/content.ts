import type { MessageInitShape } from '@bufbuild/protobuf';
import { mentionPlainText } from '#core/mentions';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { myUserInfo } from '#features/account';
import { lookupMessage } from '#l10n';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { Share } from '#proto/share/share_pb';
import type { PostInfo } from '#proto/ugc/post_pb';

export type ShareContent = { kind: 'room'; id: bigint; name: string } | { kind: 'post'; post: PostInfo };

type Payload = MessageInitShape<typeof PayloadSchema>;

/** What a conversation shows of it. */
export function sharePayload(content: ShareContent): Payload {
  if (content.kind === 'room') {
    return { content: { case: 'channelShareMessage', value: { channelId: content.id, channelName: content.name } } };
  }
  const { id, creator } = content.post;
  const text = mentionPlainText(content.post.content);
  const picture = firstPicture(content.post);
  const shown = content.post.attachments.findLast(({ content: { case: kind } }) => kind === 'image' || kind === 'video');
  const data = {
    creatorUid: String(creator?.uid ?? ''),
    creatorNickName: creator?.nickname ?? '',
    ...(shown && { imageType: shown.content.case === 'video' ? '2' : '0' }),
  };
  return {
    content: {
      case: 'commonShareMessage',
      value: { content: text, imageUrl: picture, actionUrl: `ombrel://ugcPost?postId=${id}`, data },
    },
  };
}

function firstPicture({ attachments }: PostInfo): string {
  for (const { content } of attachments) {
    const address = content.case === 'image' ? content.value.url : content.case === 'video' ? content.value.thumbnailUrl : '';
    if (address) return address;
  }
  return '';
}

/** The text and the link that go to another app. */
export async function outsideShare(content: ShareContent): Promise<{ text: string; url: string }> {
  const origin =
    content.kind === 'room' ? ({ case: 'channelId', value: content.id } as const) : ({ case: 'postId', value: content.post.id } as const);
  const { link } = await unaryCall(Share.method.getShareLink, { shareOrigin: { origin, sharedBy: currentUserId.peek() } });
  const user = myUserInfo.peek()?.nickname ?? '';
  const text =
    content.kind === 'room'
      ? lookupMessage('share_third_party_text_share_room', { user, room: content.name, link: '' })
      : mentionPlainText(content.post.content) || lookupMessage('share_third_party_description_share_post');
  return { text, url: new URL(link, location.origin).href };
}
