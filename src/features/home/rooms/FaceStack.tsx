import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';

interface FaceStackProps {
  uids: readonly bigint[];
  size: number;
  /** How far each face lies from the start of the one before */
  step: number;
  most?: number;
  ring?: string;
}

/** Some of the people somewhere, their faces over each other like coins. */
export function FaceStack({ uids, size, step, most = 5, ring = 'ring-white' }: FaceStackProps) {
  return (
    <span class="flex shrink-0" aria-hidden="true">
      {uids.slice(0, most).map((uid, index) => (
        <AvatarImage
          key={String(uid)}
          uid={uid}
          url={avatarUrl('user', uid, '', { size: 'small' })}
          size={size}
          class={`relative rounded-full ring-1 ${ring}`}
          style={{ marginInlineStart: index ? step - size : 0, zIndex: most - index }}
        />
      ))}
    </span>
  );
}
