import { create } from '@bufbuild/protobuf';
import { readSharedPath } from '#core/sharedLinks';
import { youTubeIdOf } from '#core/youTubeId';
import { type LinkContentMessage, LinkContentMessageSchema, type Payload } from '#proto/messenger/message_pb';
import type { Service } from '#server/base/service';
import { previewOf } from '#server/share/previews';

/** Addresses of this app's pages, under whatever name people reach it */
const ownPage = /(?:ombrel:\/\/|https?:\/\/[^\s/]+\/#\/|https?:\/\/[^\s/]+(?=\/s\/))(\S+)/;

/** Where people watch videos, and whose they are as far as an address tells it: the service opens nothing from elsewhere. */
const videoSites = [
  { website: 'YouTube', address: /https:\/\/(?:www\.|m\.)?(?:youtube\.com|youtu\.be)\/\S+/ },
  { website: 'TikTok', address: /https:\/\/(?:www\.|m\.|vm\.|vt\.)?tiktok\.com\/(?:(@[\w.]+)\/)?\S+/ },
] as const;

function videoIn(text: string) {
  for (const { website, address } of videoSites) {
    const [longLink, channel = website] = address.exec(text) ?? [];
    if (!longLink) continue;
    const id = website === 'YouTube' ? youTubeIdOf(longLink) : undefined;
    if (website === 'YouTube' && !id) continue; // a channel, or a search
    const picture = id ? { imgUrl: `https://i.ytimg.com/vi/${id}/hqdefault.jpg`, imgIsVideo: true } : {};
    return { ...picture, website, title: channel, longLink };
  }
  return undefined;
}

/** What a text with a link to a page of this app or to a video becomes: that in short, above what was written. */
export function withPreview(service: Service, originMsgPayload: Payload, writer: bigint): LinkContentMessage | undefined {
  const { content } = originMsgPayload;
  if (content.case !== 'textMessage' && content.case !== 'atMessage') return undefined;
  const text = content.value.content;
  const [, path = ''] = ownPage.exec(text) ?? [];
  const page = readSharedPath(path.startsWith('/s/') ? path : `/#/${path}`);
  const preview = page && previewOf(service, page, writer);
  if (preview)
    return create(LinkContentMessageSchema, { ...preview, website: 'Vemo', shortLink: `ombrel://${page.page}`, originMsgPayload });
  const video = videoIn(text);
  return video && create(LinkContentMessageSchema, { ...video, originMsgPayload });
}
