import type { ComponentChildren } from 'preact';
import { DecorationType, type Gender } from '#proto/core/enums_pb';
import { DecorationAttachmentType } from '#proto/decoration/decoration_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { DecorationView, FRAME_SCALE } from './DecorationView';
import { GenderSign } from './GenderSign';
import { standingOf, wornBy } from './standing';

interface UserAvatarProps {
  uid: bigint;
  /** Edge length of the face in CSS pixels. What the person wears around it takes no place. */
  size: number;
  /** Where the picture is, when another than the person's present one is meant */
  url?: string;
  /** The picture of the frame, where a record tells it already; '' for none. Otherwise it is asked for. */
  frame?: string;
  /** Shows the sign of the gender in the lower corner. */
  gender?: Gender;
  /** Look of the face: border, corners */
  class?: string;
  /** Marks over the face */
  children?: ComponentChildren;
}

/** A person's face with what they wear around it. Use it wherever somebody is shown; `AvatarImage` is the bare picture. */
export function UserAvatar({ uid, size, url, frame, gender, class: className = 'rounded-full', children }: UserAvatarProps) {
  return (
    <span class="relative block shrink-0" style={{ width: size, height: size }}>
      <AvatarImage uid={uid} size={size} url={url} class={`block ${className}`} />
      <GenderSign gender={gender} class="absolute inset-e-0 bottom-0 size-3" />
      {frame === undefined ? (
        <OwnFrame uid={uid} size={size * FRAME_SCALE} />
      ) : (
        frame && (
          <DecorationView
            decoration={{ url: frame, decorationAttachmentType: DecorationAttachmentType.PICTURE }}
            size={size * FRAME_SCALE}
          />
        )
      )}
      {children}
    </span>
  );
}

function OwnFrame({ uid, size }: { uid: bigint; size: number }) {
  const decoration = wornBy(standingOf(uid).value, DecorationType.HEADWEAR);
  return decoration ? <DecorationView decoration={decoration} size={size} /> : null;
}
