import type { CSSProperties } from 'preact';
import { avatarUrl } from './addresses';
import { NetworkImageView } from './NetworkImageView';
import { Picture } from './Picture';

interface AvatarImageProps {
  uid: bigint;
  /** Where the picture is, when another than the person's present one is meant. See `avatarUrl` for one whose key is known. */
  url?: string;
  /** Edge length in CSS pixels. */
  size: number;
  /** Corners are a circle's unless the class sets others (`rounded-card`). */
  class?: string;
  style?: CSSProperties;
  label?: string;
}

const grounds = ['#b8f5de', '#cfe0ff', '#e2d6ff', '#ffd3e4', '#ffe3b8', '#c9f1f7'];
const unknown = <Picture name="assets/default/no_avatar.webp" class="size-full" />;

/** The look of a person, on a colour that is there at once. The service draws a face for who has no picture. */
export function AvatarImage({ uid, url, size, class: className = 'rounded-full', style, label }: AvatarImageProps) {
  const ground = grounds[Number(BigInt.asUintN(32, uid) % BigInt(grounds.length))];
  return (
    <span
      class={`inline-block shrink-0 overflow-hidden align-middle ${className}`}
      style={{ width: `${size}px`, height: `${size}px`, background: ground, ...style }}
    >
      {uid || url ? (
        <NetworkImageView address={url || avatarUrl('user', uid, '')} label={label} class="size-full" failed={unknown} />
      ) : (
        unknown
      )}
    </span>
  );
}
