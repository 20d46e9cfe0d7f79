/*
 * Draws the nickname with a gender mark and a button that copies the username. A room that has
 * 'outsideGame' gets one row without age or name colours; elsewhere the name stands above the rest
 * and may take its premium colours. The button picks its own look from the profile: niceidStyle
 * first, then the premium colours, else the plain ground.
 */
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import type { UserInfo } from '#proto/core/user_pb';
import type { GetProfileResponse } from '#proto/profile/profile_pb';
import { Picture } from '#ui/pictures/Picture';
import { ColoredNameText } from '#ui/tell/ColoredNameText';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { GradientText } from '#ui/tell/GradientText';
import type { Room } from '../room';

interface CardNameProps {
  room: Room;
  profile: GetProfileResponse;
  user: UserInfo;
}

/** Name, gender and number. Where people come to play, it is kept short. */
export function CardName({ room, profile, user }: CardNameProps) {
  const { nickname, gender, age } = user;
  const isBrief = room.info.has('outsideGame');
  const colours = isBrief ? [] : profile.premiumExtStyle?.premiumNicknameColors;
  const isMan = gender === Gender.MALE;
  const genderMark = (
    <span
      class={`flex h-4.25 min-w-4.25 items-center justify-center gap-0.5 rounded-full px-0.5 font-semibold text-2xs ${isMan ? 'bg-[#1F74C4]' : 'bg-[#DD2470]'}`}
    >
      <Picture name={isMan ? 'assets/channel/ic_male.webp' : 'assets/channel/ic_female.webp'} class="size-3" />
      {!isBrief && age > 0 && <span class="pe-1">{age}</span>}
    </span>
  );
  return (
    <div class={`flex items-center gap-1 ${isBrief ? '' : 'flex-col'}`}>
      <h2 class="max-w-[50cqw] font-semibold text-[18px]">
        <ColoredNameText name={nickname} colors={colours} class="block" />
      </h2>
      <div class="flex items-center gap-1">
        {genderMark}
        <UserNumber profile={profile} username={user.username} />
      </div>
    </div>
  );
}

/**
 * Colours may come with or without the hash: 'FF8800' and '#FF8800' both become '#FF8800'.
 */
const hex = (colours: readonly string[]) => colours.map((colour) => `#${colour.replace(/^#/, '')}`);
/**
 * The list is written twice because a single colour would make a gradient with one stop, which CSS
 * has long not accepted. One colour so gives an even ground, and two, a and b, run a, b, a, b.
 */
const gradient = (direction: string, colours: readonly string[]) => `linear-gradient(${direction}, ${[...colours, ...colours].join()})`;

/** The number that people tell each other. A tap copies it; some have one worth showing. */
function UserNumber({ profile: { niceidStyle, premiumExtStyle }, username }: { profile: GetProfileResponse; username: string }) {
  const { premiumNiceidTextColor = [], premiumNiceidBgColors = [], premiumNiceidBorderColors = [] } = premiumExtStyle ?? {};
  const [text, ground, border] = [premiumNiceidTextColor, premiumNiceidBgColors, premiumNiceidBorderColors].map(hex) as [
    string[],
    string[],
    string[],
  ];
  // All three lists have to be filled, because an empty one would make a gradient without stops,
  // and browsers drop a declaration they can't read. A niceidStyle takes precedence over them.
  const isPremium = !niceidStyle && text.length > 0 && ground.length > 0 && border.length > 0;
  // The border is transparent and two grounds lie on top of each other: the first ends at the
  // padding, the second reaches under the border and shows there as a coloured edge. Without
  // either style the result is undefined, and the classes of the button decide.
  const look = isPremium
    ? {
        border: '1px solid transparent',
        background: `${gradient('to bottom', ground)} padding-box, ${gradient('to right', border)} border-box`,
      }
    : niceidStyle && { color: niceidStyle.rgbId, background: niceidStyle.rgbIdBg };
  return (
    <button
      type="button"
      title={lookupMessage('channel_msg_clip')}
      class="pressable touch-target flex min-h-4.25 items-center gap-1 rounded-full bg-white/10 px-2 font-semibold text-2xs"
      style={look}
      onClick={() => void copyToClipboard(username)}
    >
      {niceidStyle?.icon && <img src={niceidStyle.icon} alt="" class="size-3.5" />}
      {isPremium ? <GradientText colors={text}>ID: {username}</GradientText> : `ID: ${username}`}
      <Picture name="assets/my/ic_normal_id_copy_white.webp" class="size-3 opacity-50" />
    </button>
  );
}
