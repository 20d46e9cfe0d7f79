/*
 * Trades the file addresses in a message for new ones and writes the result to the message store.
 * refreshAddresses asks the service for each file by its object id, puts the answers into a copy
 * of the content and saves that copy before handing it back. When the service says that a file has
 * expired, a marker goes into the expiry fields instead and is saved in the same way; later calls
 * with that message then end at isGone, without a request.
 */
import { logError } from '#core/log';
import { errorCodeText, ServiceError, unaryCall } from '#core/rpc';
import type { Payload } from '#proto/messenger/message_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import type { ChatMessage } from '../store/message';
import { savePayload } from '../store/messageStore';

type Content = Payload['content'];

/** Stands in place of an expiry when the service no longer has the file. */
const GONE = 1n << 63n;

/** Whether the service no longer has the files of a message. */
export function isGone({ content }: Payload): boolean {
  if (content.case === 'imageMessage' || content.case === 'audioMessage') return content.value.expire === GONE;
  // A film counts as gone only when both its cover and the film itself carry the marker.
  return content.case === 'videoMessage' && content.value.imageExpire === GONE && content.value.videoExpire === GONE;
}

/** The addresses of files hold for a time only. Gives the message with new ones, unless there are none, and keeps it. */
export async function refreshAddresses(message: ChatMessage): Promise<ChatMessage | undefined> {
  const { payload, isLocal } = message;
  if (isLocal || isGone(payload)) return undefined;
  const save = async (content: Content) => {
    // Copies are made down to the content, so the message that was passed in keeps its old
    // addresses: callers have to go on with the one that is returned.
    const changed = { ...message, payload: { ...payload, content } };
    await savePayload(changed);
    return changed;
  };
  try {
    // The await keeps a failed save inside this try; without it the rejection would pass by the
    // catch below.
    return await save(await withFreshAddresses(payload.content));
  } catch (error) {
    logError('im_media', `no new addresses for ${message.key}`, error);
    // Only this code marks the files as gone. After any other error the stored message stays as it
    // was, and a later call asks again.
    if (error instanceof ServiceError && errorCodeText(error) === 'EXPIRED_FILE') await save(markedAsGone(payload.content));
    return undefined;
  }
}

async function addressesOf(objectId: string) {
  const { downloadUrl, downExpire } = await unaryCall(Messenger.method.refreshDownloadUrl, { objectId }, { silent: true });
  const url = downloadUrl?.url;
  // An image brings its own set of addresses. Any other kind has a single one, which becomes the
  // base, while tiny and large stay empty.
  if (url?.case === 'image') return { ...url.value, expire: downExpire };
  return { base: url?.value ?? '', tiny: '', large: '', expire: downExpire };
}

async function withFreshAddresses(content: Content): Promise<Content> {
  if (content.case === 'imageMessage') {
    const { tiny, large, base, expire } = await addressesOf(content.value.objectId);
    return { case: content.case, value: { ...content.value, thumbnailUrl: tiny, bigImageUrl: large, originalImageUrl: base, expire } };
  }
  if (content.case === 'audioMessage') {
    const { base, expire } = await addressesOf(content.value.objectId);
    return { case: content.case, value: { ...content.value, url: base, expire } };
  }
  if (content.case === 'videoMessage') {
    // Both are asked for at once, and if one fails, both do: a new cover is never saved beside an
    // old film address.
    const [cover, film] = await Promise.all([addressesOf(content.value.imageObjectId), addressesOf(content.value.videoObjectId)]);
    const value = { ...content.value, imageUrl: cover.base, imageExpire: cover.expire, videoUrl: film.base, videoExpire: film.expire };
    return { case: content.case, value };
  }
  return content;
}

function markedAsGone(content: Content): Content {
  if (content.case === 'imageMessage') return { case: content.case, value: { ...content.value, expire: GONE } };
  if (content.case === 'audioMessage') return { case: content.case, value: { ...content.value, expire: GONE } };
  if (content.case === 'videoMessage') return { case: content.case, value: { ...content.value, imageExpire: GONE, videoExpire: GONE } };
  return content;
}
