import { useEffect, useState } from 'preact/hooks';
import { DecorationAttachmentType, type DecorationInfo } from '#proto/decoration/decoration_pb';
import { Animation } from '#ui/animation/Animation';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

/** A frame is this much larger than the face in it. */
export const FRAME_SCALE = 1.6;

interface DecorationViewProps {
  decoration: Pick<DecorationInfo, 'url' | 'decorationAttachmentType'>;
  /** Edge length in CSS pixels */
  size: number;
}

/** Something worn around a face. It lies over the middle of its parent, takes no place and no taps. */
export function DecorationView({ decoration: { url, decorationAttachmentType }, size }: DecorationViewProps) {
  const [hasFailed, setHasFailed] = useState(false);
  useEffect(() => setHasFailed(false), [url]);
  if (!url || hasFailed) return null;
  const box = { width: size, height: size };
  return (
    <span class="-translate-1/2 pointer-events-none absolute top-1/2 left-1/2" style={box}>
      {decorationAttachmentType === DecorationAttachmentType.LOTTIE ? (
        <Animation address={url} class="size-full" onFailed={() => setHasFailed(true)} />
      ) : (
        <NetworkImageView address={url} shown={box} class="size-full" />
      )}
    </span>
  );
}
