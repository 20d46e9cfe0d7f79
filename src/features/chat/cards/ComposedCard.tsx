/*
 * Draws a shared message from a list of parts that arrive with their own sizes, colours and links.
 * The card lays the parts out in a column, and each goes through a switch on its kind, where an
 * unknown kind draws nothing. Texts and titles share one conversion of their style to CSS. Taps
 * are layered: a part with a link opens that, and the rest falls through to the link of the whole
 * card.
 */
import { lookupMessage } from '#l10n';
import type { CommonShareMessageV2_Content as Part, CommonShareMessageV2_Title as Title } from '#proto/messenger/shares_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import type { CardProps } from './card';
import { openLink } from './MessageText';

/**
 * Turns the style of a part into CSS. A colour or size of 0 counts as not set and is left out, so
 * the text keeps what the card gives it.
 */
function textStyle({ textStyle }: Part) {
  if (!textStyle) return {};
  const { fontColor, fontSize, fontWeight } = textStyle;
  // The colour is one number with alpha in the highest byte. 0xFF336699 splits into 255, 51, 102
  // and 153 and gives rgb(51 102 153 / 1). The unsigned shift and the mask keep each piece between
  // 0 and 255, even if the number is negative.
  const [alpha, red, green, blue] = [24, 16, 8, 0].map((shift) => (fontColor >>> shift) & 255) as [number, number, number, number];
  // Weights count from 0 in steps of a hundred: 0 gives 100, 3 gives 400 and 7 gives 800. From 8
  // on the value is no valid step, and the text gets the normal 400.
  return {
    ...(fontColor && { color: `rgb(${red} ${green} ${blue} / ${alpha / 255})` }),
    ...(fontSize && { fontSize }),
    fontWeight: fontWeight < 8 ? (fontWeight + 1) * 100 : 400,
  };
}

const TitleMark = ({ picture, size }: { picture: Title['picture']; size: number }) => {
  switch (picture.case) {
    case 'userAvatar':
      return <AvatarImage uid={picture.value} size={size} class="rounded-full" />;
    case 'groupAvatar':
    case 'channelAvatar': {
      const kind = picture.case === 'groupAvatar' ? 'group' : 'channel';
      return <AvatarImage uid={picture.value} url={avatarUrl(kind, picture.value, '')} size={size} class="rounded-full" />;
    }
    case 'image':
      return <NetworkImageView address={picture.value} style={{ width: size, height: size }} />;
    default:
      return null;
  }
};

function PartView({ part }: { part: Part }) {
  const { content, imageStyle } = part;
  switch (content.case) {
    case 'image': {
      // These defaults stand in only for undefined, so a width or height that is set to 0 stays 0.
      const { width = 220, height = 120, radius = 0 } = imageStyle ?? {};
      const style = { width, height, borderRadius: radius };
      // Here the address can be the bare word "default", which asks for the bundled empty picture
      // and can't be loaded from the network.
      if (content.value.url === 'default') return <Picture name="assets/im/img_h5_empty.webp" class="max-w-full" style={style} />;
      return <NetworkImageView address={content.value.url} class="max-w-full" style={style} />;
    }
    case 'text':
      return (
        <p dir="auto" class="line-clamp-6 px-2" style={textStyle(part)}>
          {content.value.content}
        </p>
      );
    case 'title':
      // The mark takes its size from the width of the image style. Unlike for pictures, a width of
      // 0 also falls back, to 16.
      return (
        <p class="flex items-center gap-1 px-2" style={textStyle(part)}>
          <TitleMark picture={content.value.picture} size={imageStyle?.width || 16} />
          <bdi>{content.value.title}</bdi>
        </p>
      );
    default:
      return null;
  }
}

/** Something shared whose parts the service has put together: pictures, texts and titles, each with its own link. */
export const ComposedCard = ({ value: { content, action } }: CardProps<'commonShareMessageV2'>) => (
  <div class="relative isolate flex w-55 max-w-full flex-col gap-2 overflow-hidden rounded-chip bg-surface pb-2 text-sm">
    {action?.url && (
      <button
        type="button"
        aria-label={lookupMessage('im_link')}
        class="pressable absolute inset-0 -z-10"
        onClick={() => void openLink(action.url)}
      />
    )}
    {content.map((part, index) => {
      // A part without a link lets taps pass through to the button that lies behind all parts.
      // That button has a negative z-index, and the isolate on the card keeps it above the card's
      // own background.
      const url = part.action?.url;
      // Only the first part gets space above it, and not if it is a picture, which is to touch the
      // upper edge.
      const look = index || part.content.case === 'image' ? '' : 'pt-2';
      return url ? (
        <button key={index} type="button" class={`pressable text-start ${look}`} onClick={() => void openLink(url)}>
          <PartView part={part} />
        </button>
      ) : (
        <div key={index} class={`pointer-events-none ${look}`}>
          <PartView part={part} />
        </div>
      );
    })}
  </div>
);
