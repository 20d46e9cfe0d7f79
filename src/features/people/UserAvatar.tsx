import type { ComponentChildren, CSSProperties } from 'preact';
import { openPage } from '#core/pages';
import { DecorationType, Gender } from '#proto/core/enums_pb';
import { DecorationAttachmentType } from '#proto/decoration/decoration_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { TapGuard } from '#ui/TapGuard';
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
  /** A tap opens the person's profile, which shows this name at once. */
  opensHome?: { name?: string; groupId?: bigint };
  /** Look of the face: border, corners */
  class?: string;
  style?: CSSProperties;
  label?: string;
  /** Marks over the face */
  children?: ComponentChildren;
}

/** A person's face with what they wear around it. Use it wherever somebody is shown; `AvatarImage` is the bare picture. */
export function UserAvatar({
  uid,
  size,
  url,
  frame,
  gender,
  opensHome,
  class: className = 'rounded-full',
  style,
  label,
  children,
}: UserAvatarProps) {
  const avatar = (
    <span class="relative block shrink-0" style={{ width: size, height: size }}>
      <AvatarImage uid={uid} size={size} url={url} class={`block ${className}`} style={style} label={label} />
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
  if (!opensHome || !uid) return avatar;
  const { name = '', groupId = 0n } = opensHome;
  return (
    <TapGuard
      label={name}
      class="shrink-0"
      onTap={() => void openPage('myHome', { uid, name, groupId, gender: gender ?? Gender.GENDER_UNDEFINED })}
    >
      {avatar}
    </TapGuard>
  );
}

function OwnFrame({ uid, size }: { uid: bigint; size: number }) {
  const decoration = wornBy(standingOf(uid).value, DecorationType.HEADWEAR);
  return decoration ? <DecorationView decoration={decoration} size={size} /> : null;
}
