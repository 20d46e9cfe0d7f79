import type { Ref } from 'preact';
import { avatarUrl } from '#ui/pictures/addresses';

interface FaceStackProps {
  uids: readonly bigint[];
  size: number;
  /** How far each face lies from the start of the one before */
  step: number;
  most?: number;
  row?: Ref<HTMLSpanElement>;
}

/** Some of the people somewhere, their faces over each other like coins. */
export function FaceStack({ uids, size, step, most = 5, row }: FaceStackProps) {
  return (
    <span ref={row} class="flex shrink-0" aria-hidden="true">
      {uids.slice(0, most).map((uid, index) => (
        // Long lists are full of these: a bare picture costs a fraction of an `AvatarImage`.
        <img
          key={String(uid)}
          src={avatarUrl('user', uid, '', { size: 'small' })}
          alt=""
          width={size}
          height={size}
          loading="lazy"
          draggable={false}
          class="relative rounded-full bg-fill ring-1 ring-white"
          style={{ width: size, height: size, marginInlineStart: index ? step - size : 0, zIndex: most - index }}
        />
      ))}
    </span>
  );
}
