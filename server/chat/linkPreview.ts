import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { type LinkContentMessage, LinkContentMessageSchema, type Payload } from '#proto/messenger/message_pb';
import { postInfosOf } from '#server/posts/posts';
import { userInfosOf } from '#server/profile/people';
import type { Service } from '#server/service';

type Preview = Pick<MessageInitShape<typeof LinkContentMessageSchema>, 'title' | 'description' | 'imgUrl' | 'imgIsVideo'>;

/** Addresses of this app's pages, under whatever name people reach it */
const ownPage = /(?:ombrel:\/\/|https?:\/\/[^\s/]+\/#\/)((ugcPost\?postId|channel_live\?channel_id|myHome\?uid)=(\d{1,18}))/;

const LONGEST_TITLE = 120;

const previews: Readonly<Record<string, (service: Service, id: bigint, reader: bigint) => Preview | undefined>> = {
  'ugcPost?postId'(service, id, reader) {
    const [post] = postInfosOf(service, [id], reader);
    if (!post) return undefined;
    const [media] = (post.attachments ?? []).flatMap(({ content }) =>
      content?.case === 'image' || content?.case === 'video' ? content : [],
    );
    const writer = post.creator?.nickname;
    return {
      title: post.content?.slice(0, LONGEST_TITLE) || writer,
      description: writer,
      imgUrl: media?.case === 'video' ? media.value.thumbnailUrl : media?.value.url,
      imgIsVideo: media?.case === 'video',
    };
  },
  'channel_live?channel_id'({ database }, id) {
    const room = database.get<{ name: string; slogan: string }>('SELECT name, slogan FROM room WHERE id = ?', [id]);
    return room && { title: room.name, description: room.slogan, imgUrl: `/avatar/channel/${id}` };
  },
  'myHome?uid'(service, id) {
    const [person] = userInfosOf(service, [id]);
    return person && { title: person.nickname, description: person.signature, imgUrl: `/avatar/user/${id}` };
  },
};

/** What a text with a link to a page of this app becomes: the page in short, above what was written. */
export function withPreview(service: Service, originMsgPayload: Payload, writer: bigint): LinkContentMessage | undefined {
  const { content } = originMsgPayload;
  const [, page, kind = '', id = ''] =
    ((content.case === 'textMessage' || content.case === 'atMessage') && ownPage.exec(content.value.content)) || [];
  const preview = previews[kind]?.(service, BigInt(id), writer);
  return preview && create(LinkContentMessageSchema, { ...preview, website: 'Vemo', shortLink: `ombrel://${page}`, originMsgPayload });
}
