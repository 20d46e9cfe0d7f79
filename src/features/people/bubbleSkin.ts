import type { CSSProperties } from 'preact';
import { DecorationType } from '#proto/core/enums_pb';
import type { DecorationInfo } from '#proto/decoration/decoration_pb';
import { processImageUrl } from '#ui/pictures/addresses';

/**
 * The look of a message's bubble: a picture of 256 pixels whose corners of 96 keep their shape while the rest is
 * stretched. Until it has loaded, and without one, the bubble stays as it is.
 */
export function bubbleSkin(skin: DecorationInfo | undefined): CSSProperties | undefined {
  if (skin?.decorationType !== DecorationType.CHAT_BUBBLE || !skin.url) return undefined;
  const picture = `url("${encodeURI(processImageUrl(skin.url, { width: 128 }))}")`;
  return {
    border: '0 solid transparent',
    borderImage: `${picture} 96 fill / 18px`,
    borderRadius: 12,
    // Its middle once more: on many phones fine lines show between the stretched pieces. Not up to the edge, where it would
    // look out beside the corners.
    backgroundClip: 'content-box',
    backgroundImage: picture,
    backgroundSize: '400% 400%',
    backgroundPosition: 'center',
  };
}
