import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { readFile, removeFiles, writeFiles } from '#core/files/files';
import { shrinkIfNeeded } from '#core/files/shrink';
import { ossUploadFile } from '#core/files/upload';
import { ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { randomId } from '#platform/randomId';
import { type Payload, PayloadSchema } from '#proto/messenger/message_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { ChatPeer } from '../store/session';

// A file waits on the device until it is uploaded, so that sending survives a restart. Until then the message has its
// path where the others will find an address.
const FOLDER = 'im/';

/** Whether the address in a message is the path of a file on this device: `fileAddress` makes it one to show. */
export const isOnDevice = (address: string): boolean => address.startsWith(FOLDER);

export async function keepOnDevice(file: Blob): Promise<string> {
  const path = `${FOLDER}${randomId()}`;
  await writeFiles([[path, file]]);
  return path;
}

function filesOf({ content }: Payload): string[] {
  switch (content.case) {
    case 'imageMessage':
      return [content.value.originalImageUrl];
    case 'audioMessage':
      return [content.value.url];
    case 'videoMessage':
      return [content.value.imageUrl, content.value.videoUrl];
    default:
      return [];
  }
}

/** What has arrived, or is deleted, need not wait here any more. */
export async function forgetFiles(payload: Payload): Promise<void> {
  await Promise.all(filesOf(payload).filter(isOnDevice).map(removeFiles));
}

/** Puts the files of a message on the server, unless they are there, and gives the payload that others can show. */
export async function uploadFiles(peer: ChatPeer, payload: Payload): Promise<Payload> {
  if (!filesOf(payload).some(isOnDevice)) return payload;
  const { content } = payload;
  const upload = (path: string, kind: 'image' | 'audio' | 'video', long = 0) => uploadOne(peer, path, kind, long);
  const uploaded = (next: MessageInitShape<typeof PayloadSchema>['content']) =>
    create(PayloadSchema, { content: next, messageScene: payload.messageScene });

  if (content.case === 'audioMessage') {
    const { duration, url } = content.value;
    const { objectId, address, expire } = await upload(url, 'audio', duration);
    return uploaded({ case: 'audioMessage', value: { objectId, duration, expire, url: address } });
  }
  if (content.case === 'videoMessage') {
    const { duration, canPlay, imageUrl, videoUrl } = content.value;
    const [cover, film] = await Promise.all([upload(imageUrl, 'image'), upload(videoUrl, 'video', duration)]);
    const coverOf = { imageUrl: cover.address, imageObjectId: cover.objectId, imageExpire: cover.expire };
    const filmOf = { videoUrl: film.address, videoObjectId: film.objectId, videoExpire: film.expire };
    return uploaded({ case: 'videoMessage', value: { duration, canPlay, ...coverOf, ...filmOf } });
  }
  const { objectId, address, tiny, large, expire } = await upload(filesOf(payload)[0]!, 'image');
  const value = { objectId, expire, thumbnailUrl: tiny, bigImageUrl: large, originalImageUrl: address };
  return uploaded({ case: 'imageMessage', value });
}

async function uploadOne({ id, type }: ChatPeer, path: string, kind: 'image' | 'audio' | 'video', long: number) {
  const kept = await readFile(path);
  if (!kept) throw new ServiceError(StatusCode.refusedByApp, lookupMessage('playlist_file_not_found'));
  return sendToService(kept, kind, long, type === PeerType.GROUP ? 0n : id);
}

/** Sends a file to where messages find it. */
export async function sendToService(kept: Blob, kind: 'image' | 'audio' | 'video', long = 0, target = 0n) {
  const file = kind === 'image' ? await shrinkIfNeeded(new File([kept], 'picture', { type: kept.type })) : kept;
  const suffix = file.type.replace(/^.*\/|;.*$/g, '').replace('jpeg', 'jpg');
  const { objectId, uploadUrl, downloadUrl, downExpire } = await unaryCall(Messenger.method.applyUploadFile, {
    target,
    file: { file: kind === 'image' ? { case: kind, value: { suffix } } : { case: kind, value: { suffix, long } } },
  });
  const { success, error } = await ossUploadFile(file, uploadUrl, { contentType: file.type, retries: 2 });
  if (!success) throw new ServiceError(StatusCode.unavailable, 'the upload failed', { cause: error });
  const url = downloadUrl?.url;
  const { base = '', tiny = '', large = '' } = url?.case === 'image' ? url.value : {};
  return { objectId, expire: downExpire, address: url?.case === 'simple' ? url.value : base, tiny, large };
}
