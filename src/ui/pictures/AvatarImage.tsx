import type { CSSProperties } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { NetworkImageView } from './NetworkImageView';

interface AvatarImageProps {
  /** Whose face is drawn where there is no picture. */
  uid: bigint;
  /** The person's own picture, see `avatarUrl`; empty when there is none. */
  url?: string;
  /** Edge length in CSS pixels. */
  size: number;
  /** Corners are a circle's unless the class sets others (`rounded-card`). */
  class?: string;
  style?: CSSProperties;
  label?: string;
}

const grounds = ['#b8f5de', '#cfe0ff', '#e2d6ff', '#ffd3e4', '#ffe3b8', '#c9f1f7'];

/** The look of a person: their own picture or a drawn face, on a colour that is there at once. */
export function AvatarImage({ uid, url = '', size, class: className = 'rounded-full', style, label }: AvatarImageProps) {
  const face = <DrawnFace uid={uid} />;
  const ground = grounds[Number(BigInt.asUintN(32, uid) % BigInt(grounds.length))];
  return (
    <span
      role="img"
      aria-label={label}
      aria-hidden={!label}
      class={`inline-block shrink-0 overflow-hidden ${className}`}
      style={{ width: `${size}px`, height: `${size}px`, background: ground, ...style }}
    >
      {url ? <NetworkImageView address={url} class="size-full" failed={face} /> : face}
    </span>
  );
}

function DrawnFace({ uid }: { uid: bigint }) {
  const [face, setFace] = useState<string>();
  useEffect(() => {
    let isCurrent = true;
    import('./drawAvatar').then(
      ({ drawAvatar }) => isCurrent && setFace(drawAvatar(String(uid))),
      () => {}, // the plain colour is good enough until the next start
    );
    return () => {
      isCurrent = false;
    };
  }, [uid]);
  return face ? <img src={face} alt="" draggable={false} class="size-full" /> : null;
}
