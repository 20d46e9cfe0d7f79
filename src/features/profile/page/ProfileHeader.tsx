/*
 * Builds the upper part of a profile from a fetched response, with helpers that each draw nothing
 * when they have nothing to tell. The response supplies name, signature, tags and badges, while
 * partner and presence are read by uid from the contacts modules' signals and can change without a
 * new fetch. The cards further down get the uid and find their own data. The viewer's own uid
 * decides which parts are left out or take their values from the account's side.
 */
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { myContactsCount, presenceOf, roomIdOf } from '#features/contacts';
import { bondsOf } from '#features/contacts/bonds';
import { userBadges } from '#features/people/badges';
import { PersonName } from '#features/people/PersonName';
import { UserAvatar } from '#features/people/UserAvatar';
import { openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import type { GetUserCountsResp } from '#proto/friendship/follows_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import type { Photo } from '#proto/profile/pictures_pb';
import type { GetProfileResponse } from '#proto/profile/profile_pb';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { GameTagChip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';
import { largeFace, ProfilePhotoCarousel } from '../album/ProfilePhotoCarousel';
import { chosenTags } from '../gameCards/gameCard';
import { MedalsCard } from '../medals/MedalsCard';
import { UserIdPill } from '../UserIdPill';
import { VoiceCard } from '../voice/VoiceCard';
import { ContactCounts } from './ContactCounts';
import { CoupleBanner } from './CoupleBanner';
import { GiftWallCard } from './GiftWallCard';
import { lastHereText } from './lastHere';
import { Relationships } from './Relationships';
import { Ride } from './Ride';

/** Where people come from, for the statistics */
const FROM_PROFILE = 3;

interface ProfileHeaderProps {
  profile: GetProfileResponse;
  /**
   * May be undefined; on one's own profile it is only the fallback for the count that the contacts
   * module keeps.
   */
  counts: GetUserCountsResp | undefined;
  photos: readonly Photo[];
}

/** Who somebody is: face, name, what they tell of themselves, whom they know, what they were given. */
export function ProfileHeader({ profile, counts, photos }: ProfileHeaderProps) {
  const user = profile.userInfo;
  // Name, uid and signature all come from this part of the response, so without it there is no
  // header at all.
  if (!user) return null;
  const { uid, nickname, username, signature } = user;
  // Compared through the signal's value, so the header is drawn again if the signed-in user
  // changes. It hides the presence pill and lets one's own contact count go before the fetched
  // one.
  const isMine = uid === currentUserId.value;
  // Ride is keyed by uid because it decides only on mounting whether to drive. Without the key,
  // going from one person to another would keep the finished state and the second ride would stand
  // still. The box around the voice card hides itself when that card draws nothing, so its margin
  // leaves no gap.
  return (
    <section class="relative mb-2 bg-surface pb-4">
      <ProfilePhotoCarousel uid={uid} photos={photos} isMine={isMine}>
        <div class="relative">
          <button
            type="button"
            aria-label={nickname}
            onClick={(event) => void openPictureViewer([largeFace(uid)], { from: event.currentTarget })}
          >
            <UserAvatar uid={uid} size={80} class="rounded-full ring-2 ring-surface" />
          </button>
          <PartnerFace uid={uid} />
        </div>
        <div class="flex min-w-0 flex-1 flex-col items-start gap-1.5">
          <h2 class="line-clamp-2 font-bold text-xl">
            <PersonName uid={uid} name={nickname} onDark />
          </h2>
          <UserIdPill id={username} isNice={profile.niceidStyle !== undefined} />
          {!isMine && <PresencePill uid={uid} />}
          <Ride key={uid} uid={uid} name={nickname} />
        </div>
      </ProfilePhotoCarousel>
      <div class="px-4">
        <Badges profile={profile} />
        <Facts profile={profile} />
        {signature && (
          <p dir="auto" class="mt-3 line-clamp-2 break-words text-sm">
            {signature}
          </p>
        )}
        <div class="mt-3 empty:hidden">
          <VoiceCard audio={profile.personalAudio} isMine={isMine} />
        </div>
        <CoupleBanner uid={uid} />
        <ContactCounts counts={(isMine && myContactsCount.value) || counts} isMine={isMine} />
        <MedalsCard uid={uid} name={nickname} />
        <GiftWallCard uid={uid} />
        <Relationships uid={uid} name={nickname} />
      </div>
    </section>
  );
}

/** With whom somebody is a couple; it leads to them. */
function PartnerFace({ uid }: { uid: bigint }) {
  // The bonds may be undefined, which counts as having no partner. The first bond of the couple
  // type is taken, and the button is placed over the corner of the avatar by the positioned box
  // around both.
  const partner = bondsOf(uid).value?.find(({ type }) => type === RelationShipType.RelationType_CP);
  if (!partner) return null;
  return (
    <button
      type="button"
      aria-label={partner.nickname}
      class="pressable touch-target absolute -end-2 -bottom-2"
      onClick={() => void openPage('myHome', { uid: partner.uid })}
    >
      <AvatarImage uid={partner.uid} size={32} class="rounded-full ring-2 ring-surface" />
      <Picture name="assets/my/profile_relationship_cp_diamond_ic.png" class="absolute -start-2 -top-1 h-4 w-5" />
    </button>
  );
}

/** Tells that the person is here now, and leads to the room that they are in. */
function PresencePill({ uid }: { uid: bigint }) {
  // The cases go from most to least telling: a room one can join, then being online, then the time
  // last seen. Somebody who is online and in a room gets only the room pill.
  const presence = presenceOf(uid).value;
  const roomId = roomIdOf(presence);
  if (roomId) {
    return (
      <TapGuard
        class="touch-target after:top-0 flex min-h-6 items-center gap-1.5 rounded-full bg-accent px-2.5 font-semibold text-on-accent text-xs"
        onTap={() => openRoomByLink(roomId, { channel_source: FROM_PROFILE, follow_user_id: uid })}
      >
        <Picture name="assets/lottie/im/mission_dialogueleft/data.json" class="size-3.5 rtl:-scale-x-100" />
        {lookupMessage('user_home_in_room')}
        <Picture name="assets/home/gift_general_arrows_right_white.webp" class="size-3" />
      </TapGuard>
    );
  }
  // Past this line presence exists and has either isOnline or a lastTime other than zero, which
  // the code below relies on. Time is counted in seconds: if now is 1,000,090 and lastTime is
  // 1,000,000, lastHereText gets 90. Number() is there because a bigint can't be subtracted from a
  // plain number.
  if (!presence?.isOnline && !presence?.lastTime) return null;
  return (
    <span class="flex items-center gap-1.5 text-ink-quiet text-xs">
      <span class={`size-2 rounded-full ${presence.isOnline ? 'bg-accent' : 'bg-ink/30'}`} />
      {presence.isOnline ? lookupMessage('online') : lastHereText(Date.now() / 1000 - Number(presence.lastTime))}
    </span>
  );
}

function Badges({ profile }: { profile: GetProfileResponse }) {
  const { numerical, vipLevel, premiumMedal, familyInfo: family, medalListV2: medals } = profile;
  // Charm is handed over separately as a plain number, beside the numerical object it comes from.
  // An empty list gives null in the next line, so the row's top margin disappears along with the
  // badges.
  const badges = userBadges({ numerical, charmLevel: Number(numerical?.charm), vipLevel, premiumMedal, family, medals }, 18, true);
  return badges.length ? <div class="mt-3 flex flex-wrap items-center gap-1.5">{badges}</div> : null;
}

/** Gender and age, country, and what the person plays, in a word or two each. */
function Facts({ profile: { userInfo, country, gameTags } }: { profile: GetProfileResponse }) {
  const isWoman = userInfo?.gender === Gender.FEMALE;
  // A missing age counts as 0, and the comparison below then yields false, which draws nothing, so
  // the gender stands alone. In the game chips the name and its chosen ranks are joined: a game
  // "Chess" with the rank "Gold" reads "Chess · Gold", and without a rank just "Chess".
  const age = userInfo?.age ?? 0;
  return (
    <ul class="mt-3 flex flex-wrap items-center gap-1.5 *:flex">
      <li class={`items-center rounded-full px-2 py-0.5 font-semibold text-2xs text-surface ${isWoman ? 'bg-pink' : 'bg-link'}`}>
        {lookupMessage(isWoman ? 'login_gender_girl' : 'login_gender_boy')}
        {age > 0 && ` ${age}`}
      </li>
      {country?.localizedName && (
        <li>
          <GameTagChip icon={<span class="mx-0.5">{country.flag}</span>}>{country.localizedName}</GameTagChip>
        </li>
      )}
      {gameTags.map((game) => (
        <li key={game.id}>
          <GameTagChip>
            <span class="ms-0.5">{[game.localizedName, ...chosenTags(game, 'rank')].join(' · ')}</span>
          </GameTagChip>
        </li>
      ))}
    </ul>
  );
}
