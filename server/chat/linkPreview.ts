import { create } from '@bufbuild/protobuf';
import { readSharedPath } from '#core/sharedLinks';
import { type LinkContentMessage, LinkContentMessageSchema, type Payload } from '#proto/messenger/message_pb';
import type { Service } from '#server/service';
import { previewOf } from '#server/share/previews';

/** Addresses of this app's pages, under whatever name people reach it */
const ownPage = /(?:ombrel:\/\/|https?:\/\/[^\s/]+\/#\/|https?:\/\/[^\s/]+(?=\/s\/))(\S+)/;

/** What a text with a link to a page of this app becomes: the page in short, above what was written. */
export function withPreview(service: Service, originMsgPayload: Payload, writer: bigint): LinkContentMessage | undefined {
  const { content } = originMsgPayload;
  if (content.case !== 'textMessage' && content.case !== 'atMessage') return undefined;
  const [, path = ''] = ownPage.exec(content.value.content) ?? [];
  const page = readSharedPath(path.startsWith('/s/') ? path : `/#/${path}`);
  const preview = page && previewOf(service, page, writer);
  return preview && create(LinkContentMessageSchema, { ...preview, website: 'Vemo', shortLink: `ombrel://${page.page}`, originMsgPayload });
}
