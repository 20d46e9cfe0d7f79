/*
 * Draws news with a picture and text, in a wide form with title and button and in a small one. In
 * both the whole card is a single tap target that opens the link, and without a link it is
 * disabled but keeps its full opacity, so that it still reads as news.
 */
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import type { CardProps } from './card';
import { openLink } from './MessageText';

/** News of the app itself, as wide as the conversation. */
export function ImageTextCard({ value }: CardProps<'imageText'>) {
  // An address of nothing but spaces becomes empty here, which both disables the card and removes
  // its "view" label.
  const link = value.url.trim();
  return (
    <TapGuard
      disabled={!link}
      onTap={() => openLink(link)}
      class="m-2.5 flex w-[calc(100%-20px)] flex-col gap-3 rounded-chip bg-surface p-4 text-start text-sm disabled:opacity-100"
    >
      <span class="flex items-center gap-2">
        <Picture name="assets/login/login_bg_logo.webp" class="size-9 rounded-full bg-fill p-1.5" />
        <span class="min-w-0 font-semibold">{formatIgnoringPound(value.localizableTitle) || value.title}</span>
      </span>
      {value.image && <NetworkImageView address={value.image} class="aspect-307/90 w-full rounded-chip" />}
      <span class="whitespace-pre-wrap">{formatIgnoringPound(value.localizableContent)}</span>
      {link && <span class="self-end rounded-sm bg-accent px-3 py-1 text-on-accent text-xs">{lookupMessage('im_image_text_view')}</span>}
    </TapGuard>
  );
}

/** The same in a few words. */
export function SmallImageTextCard({ value: { imageUrl, jumpUrl, localizableContent } }: CardProps<'imageTextV2'>) {
  // Can be empty, and then the picture stands alone without a gap for the words.
  const text = formatIgnoringPound(localizableContent);
  // The picture decides the shape: with one the card is narrower and as high as its content,
  // without one it is wider and has a minimum height, with the words in the middle.
  return (
    <TapGuard
      disabled={!jumpUrl}
      onTap={() => openLink(jumpUrl)}
      class={`flex flex-col overflow-hidden bg-surface text-start font-semibold text-xs disabled:opacity-100 ${imageUrl ? 'w-55 rounded-chip' : 'min-h-18 w-60 justify-center rounded-card'}`}
    >
      {imageUrl && <NetworkImageView address={imageUrl} class="h-25 w-full" />}
      {text && <span class={`line-clamp-2 ${imageUrl ? 'm-1.75' : 'mx-3'}`}>{text}</span>}
    </TapGuard>
  );
}
