/*
 * Decides what a shared page tells about itself and serves it as HTML for other apps. For each
 * kind of page there is one lookup, which gives undefined when nothing is found or the reader may
 * not know of it; previewOf picks the lookup by kind. serveSharedLinks asks on behalf of nobody in
 * particular, fills the gaps with general words and the app's icon, and writes the result as meta
 * tags. The same page then leads a browser on into the app.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { mentionPlainText } from '#core/mentions';
import { readSharedPath, type SharedKind, type SharedPage, TRACE, traceOf } from '#core/sharedLinks';
import { GroupAttribute } from '#proto/group/enums_pb';
import type { LinkContentMessageSchema } from '#proto/messenger/message_pb';
import type { Handler, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { shownAvatarOf } from '#server/groups/groupInfo';
import type { ChatGroup } from '#server/groups/groups';
import { opensGroup } from '#server/groups/links';
import { type PostInfo, postInfosOf } from '#server/posts/posts';
import { userInfosOf } from '#server/profile/people';

export type Preview = Pick<MessageInitShape<typeof LinkContentMessageSchema>, 'title' | 'description' | 'imgUrl' | 'imgIsVideo'>;

/**
 * Counted in UTF-16 units, as slice does; only the text of posts is cut to it.
 */
const LONGEST_TITLE = 120;

/** The picture that stands for a post: its first, or one of its film */
export function pictureOf({ attachments = [] }: PostInfo): Pick<Preview, 'imgUrl' | 'imgIsVideo'> {
  // Attachments of other kinds are passed over, and the first image or video in their order wins.
  // If there is none, `media` is undefined and so is imgUrl.
  const [media] = attachments.flatMap(({ content }) => (content?.case === 'image' || content?.case === 'video' ? content : []));
  return media?.case === 'video' ? { imgUrl: media.value.thumbnailUrl, imgIsVideo: true } : { imgUrl: media?.value.url, imgIsVideo: false };
}

type Show = (service: Service, page: SharedPage, reader: bigint) => Preview | undefined;
const previews: Readonly<Record<SharedKind, Show>> = {
  post(service, { id }, reader) {
    const [post] = postInfosOf(service, [id], reader);
    if (!post) return undefined;
    const writer = post.creator?.nickname;
    // `||` and not `??`, because a post of pictures alone has an empty text and should be called
    // by its writer's name.
    return { title: mentionPlainText(post.content ?? '').slice(0, LONGEST_TITLE) || writer, description: writer, ...pictureOf(post) };
  },
  room({ database }, { id }, reader) {
    // Of a room that is locked, or stands in no list, only who is in there can tell.
    const room = database.get<{ name: string; slogan: string }>(
      `SELECT name, slogan FROM room WHERE id = ?1 AND ((password = '' AND id NOT IN (SELECT room_id FROM room_unlisted)) OR owner_uid = ?2
         OR EXISTS (SELECT 1 FROM presence WHERE room_id = ?1 AND uid = ?2))`,
      [id, reader],
    );
    // Without a row this is undefined, so a room that is closed to the reader looks just like one
    // that does not exist.
    return room && { title: room.name, description: room.slogan, imgUrl: `/avatar/channel/${id}` };
  },
  person(service, { id }) {
    const [person] = userInfosOf(service, [id]);
    // The reader makes no difference here. Somebody without a nickname has no preview.
    return person?.nickname ? { title: person.nickname, description: person.signature, imgUrl: `/avatar/user/${id}` } : undefined;
  },
  group(service, { id, invitation }) {
    const group = service.database.get<ChatGroup>('SELECT * FROM chat_group WHERE id = ? AND NOT ended', [id]);
    // Number() is needed because a bigint never equals a number under ===. The invitation is
    // looked at only for private groups.
    if (!group || (Number(group.attribute) === GroupAttribute.PRIVATE && !opensGroup(service, id, invitation))) return undefined;
    return { title: group.name, description: group.introduction, imgUrl: `/avatar/group/${id}?nouse=${shownAvatarOf(group)}` };
  },
};

/** What a page shows of itself where somebody names it, to this reader; 0n is anybody. */
export const previewOf = (service: Service, page: SharedPage, reader: bigint): Preview | undefined =>
  previews[page.kind](service, page, reader);

/** What the person who shares says, where the page itself tells nothing more. */
const invitations: Readonly<Record<SharedKind, string>> = {
  room: "I found an interesting room, let's take a look!",
  post: 'I found an interesting post on Vemo, take a look!',
  person: 'Come and play with me on Vemo!',
  group: 'I found a fun group chat, hurry up and join!',
};

/**
 * Done in one pass, so the "&" of a sign already written is not escaped again: "a & b" becomes "a
 * &#38; b".
 */
const escaped = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** Other apps ask for pictures of a certain size, as pixels. */
const SIZE = 'x-oss-process=image/resize,w_600,h_600';

/** Answers "/s/room/600378": other apps read what is there, and people are led on into the app. */
export function serveSharedLinks(service: Service): Handler {
  return ({ url = '', headers }, response) => {
    const page = readSharedPath(url);
    // A path that cannot be read leads to the start of the app instead of an error.
    if (!page) return response.writeHead(302, { Location: '/' }).end();
    // A page that may not be shown goes on with every field undefined. It is answered with 200 and
    // general words, not with a refusal.
    const { title, description, imgUrl } = previewOf(service, page, 0n) ?? {};
    // The host comes from the request and ends up in the addresses below, so only letters, digits
    // and the signs of a host or port are let through. A missing header counts as '' and gives
    // "localhost".
    const host = /^[\w.:[\]-]+$/.test(headers.host ?? '') ? headers.host : 'localhost';
    // Behind a proxy that ends TLS the request arrives here as plain HTTP, and only this header
    // tells what the person used.
    const origin = `${headers['x-forwarded-proto'] === 'https' ? 'https' : 'http'}://${host}`;
    // "/avatar/user/7" gets "?x=1" just so that "&" and the size can follow; a group's address has
    // its "?" already. Pictures from elsewhere keep their address, and without one the icon is
    // taken.
    const picture = imgUrl?.startsWith('/avatar/') ? `${imgUrl}${imgUrl.includes('?') ? '' : '?x=1'}&${SIZE}` : imgUrl || '/icon-512.png';
    // A link that names no sharer asks for nobody, and its words are then English.
    const [sharer] = userInfosOf(service, page.by ? [page.by] : []);
    const facts = {
      'og:site_name': 'Vemo',
      'og:type': 'website',
      'og:title': title || 'Vemo',
      'og:description': description || named(invitations[page.kind], sharer?.language || 'en'),
      'og:image': new URL(picture, origin).href,
      'og:url': new URL(url, origin).href,
      'twitter:card': 'summary',
    };
    const lines = Object.entries(facts).map(([name, content]) => `<meta property="${name}" content="${escaped(content)}">`);
    // Whoever signs up within a day has come by this link.
    const trace = page.by && { 'Set-Cookie': `${TRACE}=${traceOf(page)}; Path=/; Max-Age=86400; SameSite=Lax` };
    // Spreading an undefined trace adds no header. "no-cache" makes a cache ask again before it
    // reuses the page, so a room that has been locked since does not live on there.
    response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-cache', ...trace });
    // A refresh inside the page and not a redirect, since whoever follows a redirect never sees
    // the tags.
    return response.end(
      `<!doctype html><meta charset="utf-8"><title>${escaped(facts['og:title'])}</title>${lines.join('')}` +
        `<meta http-equiv="refresh" content="0;url=/#/${escaped(page.page)}"><style>html{background:#100022}</style>`,
    );
  };
}
