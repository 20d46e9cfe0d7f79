/*
 * Leads the files of posts through their life. `prepareAttachments` gives each one a place to
 * upload to and returns the attachment with its later address filled in. Once the files have been
 * sent, `checkAttachments` makes sure that a post names only what arrived, and
 * `releaseAttachments` gives them up when the post goes or is replaced. Nothing is stored here:
 * uploads are tracked by the functions from `uploads`, which know them by key rather than by
 * address.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import type { Attachment, AttachmentSchema } from '#proto/ugc/attachment_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { isUploaded, releaseUpload, type UploadKind, uploadPlace } from '#server/files/uploads';

const MOST_ATTACHMENTS = 10; // nine pictures and a voice note

const kindOf = ({ content }: Attachment): UploadKind | undefined =>
  content.case === 'image' || content.case === 'video' || content.case === 'audio' ? content.case : undefined;

/** The smaller pictures that stand for a picture or a video. */
function thumbnailsOf({ content }: Attachment): string[] {
  // A video has a single thumbnail, a picture three, and a voice note none. Entries may be empty,
  // which callers must allow for.
  if (content.case === 'video') return [content.value.thumbnailUrl];
  if (content.case !== 'image') return [];
  return [content.value.thumbnailUrlLarge, content.value.thumbnailUrlMiddle, content.value.thumbnailUrlSmall];
}

/**
 * "/files/abc" becomes "abc". An address that begins otherwise stays whole and is looked up as it
 * is.
 */
const keyOf = (address: string) => address.replace(/^\/files\//, '');

/** A post may only carry files that have arrived here. */
export function checkAttachments(service: Service, attachments: readonly Attachment[]): void {
  // Checked again although preparing has the same limit, because a post can name files from
  // several preparations.
  if (attachments.length > MOST_ATTACHMENTS) throw refusal(Code.InvalidArgument, 'TOO_MANY_FILES', 'There are too many files');
  for (const attachment of attachments) {
    const kind = kindOf(attachment);
    const { value } = attachment.content;
    // Content that is unset has no value, and gives an empty key.
    const key = value && 'url' in value ? keyOf(value.url) : '';
    // Empty thumbnails pass, since a video may have none. Those of a video are looked up as
    // pictures, not as videos.
    const hasThumbnails = thumbnailsOf(attachment).every((address) => !address || isUploaded(service, 'image', keyOf(address)));
    if (!kind || !isUploaded(service, kind, key) || !hasThumbnails)
      throw refusal(Code.InvalidArgument, 'FILE_MISSING', 'A file did not arrive');
  }
}

function addressesOf(attachment: Attachment): string[] {
  const { value } = attachment.content;
  return [value && 'url' in value ? value.url : '', ...thumbnailsOf(attachment)].filter(Boolean);
}

/** The files of a post that is no more go with it, but for those that `stay` in what took its place. */
export function releaseAttachments(
  service: Service,
  uid: bigint,
  attachments: readonly Attachment[],
  stay: readonly Attachment[] = [],
): void {
  // Compared by address, thumbnails included. With A and B in the old post and A in `stay`, only B
  // is released.
  const kept = new Set(stay.flatMap(addressesOf));
  // A picture prepared here carries the same address four times. The set makes that one release.
  for (const address of new Set(attachments.flatMap(addressesOf))) if (!kept.has(address)) releaseUpload(service, uid, keyOf(address));
}

export function routes(router: Router, service: Service) {
  router.rpc(Ugc.method.prepareAttachments, ({ attachments }, context) => {
    const uid = callerOf(context);
    if (attachments.length > MOST_ATTACHMENTS) throw refusal(Code.InvalidArgument, 'TOO_MANY_FILES', 'There are too many files');
    return {
      attachments: attachments.map((attachment) => {
        const kind = kindOf(attachment);
        // One entry of another type refuses the whole request, not just itself.
        if (!kind) throw refusal(Code.InvalidArgument, 'FILE_TYPE', 'Only pictures, videos and voice notes can be sent');
        const { uploadUrl, downloadUrl, expiresAt } = uploadPlace(service, uid, kind, attachment.mimeType);
        // From milliseconds to whole seconds, rounded down so that the app is never promised more
        // time than there is: 90,500 ms become 90.
        return { attachment: placed(attachment, downloadUrl), uploadUrl, expiresIn: Math.floor((expiresAt - service.now()) / 1000) };
      }),
    };
  });
}

function placed({ mimeType, content }: Attachment, url: string): MessageInitShape<typeof AttachmentSchema> {
  if (content.case === 'image') {
    // The address must come after the spread to replace whatever the app sent. One file serves all
    // sizes, as no smaller ones are made here.
    const image = { ...content.value, url, thumbnailUrlLarge: url, thumbnailUrlMiddle: url, thumbnailUrlSmall: url };
    return { mimeType, content: { case: 'image', value: image } };
  }
  // The thumbnail stays as the app sent it, and `checkAttachments` looks at it when the post is
  // made.
  if (content.case === 'video') return { mimeType, content: { case: 'video', value: { ...content.value, url } } };
  if (content.case === 'audio') return { mimeType, content: { case: 'audio', value: { ...content.value, url } } };
  return { mimeType };
}
