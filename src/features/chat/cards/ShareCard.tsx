/*
 * Draws something shared within the app as a card that opens its address. Picture, text and
 * creator are each left out when missing, and without an address the card can't be tapped. Links
 * to posts are extended by `shareLink` before `openLink` takes them; others go there as they are.
 */
import { withQuery } from '#core/pages';
import type { CommonShareMessage } from '#proto/messenger/shares_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import type { CardProps } from './card';
import { openLink } from './MessageText';

/**
 * A string, because it is compared with a value from `data`, whose entries are texts.
 */
const VIDEO = '2';

/** A post, once it is known that it is opened from a conversation. */
function shareLink({ actionUrl, imageUrl }: Pick<CommonShareMessage, 'actionUrl' | 'imageUrl'>): string {
  if (!actionUrl.startsWith('ombrel://ugcPost')) return actionUrl;
  const sourced = withQuery(actionUrl, 'source=im');
  // The preview is asked for only if there is a picture and the address doesn't mention
  // `isPreview` already, whatever its value. The `&` relies on `withQuery` having put a query
  // there just before.
  return imageUrl && !actionUrl.includes('isPreview') ? `${sourced}&isPreview=true` : sourced;
}

/** Something that was shared from elsewhere in the app: its picture, its text, and who made it. */
export function ShareCard({ value }: CardProps<'commonShareMessage'>) {
  const { content, imageUrl, actionUrl, data } = value;
  const { creatorUid = '', creatorNickName = '', imageType } = data;
  // The digits are checked first because `BigInt` throws on other text and turns an empty one into
  // 0n. Without a name there is no creator line either.
  const creator = /^\d+$/.test(creatorUid) && creatorNickName ? BigInt(creatorUid) : undefined;
  return (
    <TapGuard
      label={content || creatorNickName}
      disabled={!actionUrl}
      onTap={() => openLink(shareLink(value))}
      class="flex w-55 max-w-full flex-col overflow-hidden rounded-chip bg-surface disabled:opacity-100"
    >
      {imageUrl && (
        <span class="relative flex h-40">
          <NetworkImageView address={imageUrl} class="size-full" />
          {imageType === VIDEO && <Picture name="assets/im/btn_48_videoplay.webp" class="absolute inset-0 m-auto size-9 text-white" />}
        </span>
      )}
      {content && (
        <span class="p-2 text-xs">
          <span dir="auto" class="line-clamp-4">
            {content}
          </span>
        </span>
      )}
      {creator !== undefined && (
        <span class={`flex h-8 items-center gap-1.5 px-2 text-2xs text-ink-quiet ${content ? 'border-divider border-t' : ''}`}>
          <AvatarImage uid={creator} size={18} />
          <span dir="auto" class="line-clamp-2">
            {creatorNickName}
          </span>
        </span>
      )}
    </TapGuard>
  );
}
