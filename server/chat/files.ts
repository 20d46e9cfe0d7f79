/*
 * Gives out places for uploading files and addresses for reading them again. The bytes do not pass
 * through here: the client gets an uploadUrl, and later trades the objectId for a fresh address.
 */
import { Code } from '@connectrpc/connect';
import { Messenger } from '#proto/messenger/messenger_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { downloadUrl, isUploaded, type UploadKind, uploadPlace } from '#server/files/uploads';

export function routes(router: Router, service: Service) {
  // An image is answered with three sizes, all of them the same address; other kinds have a single
  // one.
  const addressOf = (kind: UploadKind, key: string) => {
    const url = downloadUrl(key);
    return kind === 'image'
      ? ({ url: { case: 'image', value: { base: url, tiny: url, large: url } } } as const)
      : ({ url: { case: 'simple', value: url } } as const);
  };

  router.rpc(Messenger.method.applyUploadFile, ({ file }, context) => {
    const { case: kind, value } = file?.file ?? {};
    if (!kind) throw refusal(Code.InvalidArgument, 'FILE_TYPE', 'There is no file');
    const { objectKey, uploadUrl, expiresAt } = uploadPlace(service, callerOf(context), kind, value!.suffix);
    return { objectId: objectKey, uploadUrl, downloadUrl: addressOf(kind, objectKey), uploadExpire: BigInt(expiresAt) };
  });

  router.rpc(Messenger.method.refreshDownloadUrl, ({ objectId }) => {
    // The kind is the part of the key before the first slash: "image/abc" gives "image". A key
    // that isUploaded does not know is refused.
    const kind = objectId.split('/')[0] as UploadKind;
    if (!isUploaded(service, kind, objectId)) throw refusal(Code.NotFound, 'EXPIRED_FILE', 'This file is not here any more');
    return { objectId, downloadUrl: addressOf(kind, objectId) };
  });
}
