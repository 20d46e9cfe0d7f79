import { signal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { checkRelation, contactOf, followUser, isFollowedBy, isFollowing, Relation } from '#features/contacts';
import { userBadges } from '#features/profile/standing/badges';
import { UserAvatar } from '#features/profile/standing/UserAvatar';
import { lookupMessage } from '#l10n';
import { ChannelAdminRole, Gender, MicMode } from '#proto/core/enums_pb';
import { type GetProfileResponse, Profile } from '#proto/profile/profile_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { ColoredNameText } from '#ui/ColoredNameText';
import { CompactIconButton } from '#ui/CompactIconButton';
import { copyToClipboard } from '#ui/copyToClipboard';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { openManageMenu } from './manageMenu';
import { QuickGifts } from './QuickGifts';

/** Shows a person's card. Completes with true when the lists below it should close as well. */
export async function showUserCard(room: Room, uid: bigint): Promise<void> {
  const profile = signal<GetProfileResponse | undefined>();
  unaryCall(Profile.method.getProfile, { user: { case: 'uid', value: uid } }).then((response) => {
    profile.value = response;
  }, showRequestError);
  await showSheet((sheet) => <UserCard room={room} uid={uid} profile={profile.value} close={() => sheet.close()} />, {
    name: 'channel_user_card',
    inRoom: true,
    bare: true,
  });
}

interface CardProps {
  room: Room;
  uid: bigint;
  profile: GetProfileResponse | undefined;
  close: () => void;
}

function UserCard(props: CardProps) {
  const { uid, profile } = props;
  const person = profile?.userInfo;
  const badges = profile
    ? userBadges({
        numerical: profile.numerical,
        premiumMedal: profile.premiumMedal,
        family: profile.familyInfo,
        vipLevel: profile.vipLevel,
        medals: profile.medalListV2,
      })
    : [];
  return (
    <div class="pt-10">
      <div class="relative flex min-h-54 flex-col items-center gap-3 rounded-t-card-small bg-panel px-4 pt-13 pb-[calc(env(safe-area-inset-bottom)+24px)]">
        <div class="absolute -top-10">
          <UserAvatar uid={uid} size={80} class="rounded-full border-2 border-panel" />
        </div>
        <CardHead {...props} />
        <div class="flex flex-col items-center gap-1">
          <h2 class="max-w-[50cqw] font-semibold text-[18px]">
            <ColoredNameText name={person?.nickname ?? ''} colors={profile?.premiumExtStyle?.premiumNicknameColors} class="block" />
          </h2>
          {person && <NameFacts username={person.username} gender={person.gender} age={person.age} />}
        </div>
        {person?.signature && (
          <p dir="auto" class="line-clamp-3 text-center text-white/50 text-xs">
            {person.signature.replace(/\s*\n\s*/g, ' ')}
          </p>
        )}
        {badges.length > 0 && <div class="flex min-h-8 flex-wrap items-center justify-center gap-1 px-4">{badges}</div>}
        <QuickGifts room={props.room} uid={uid} close={props.close} />
        <CardActions {...props} />
      </div>
    </div>
  );
}

/** Whether the person may do more with the other one than anybody can. */
function mayManage({ roles }: Room, uid: bigint): boolean {
  const target = roles.roleOf(uid);
  if (uid === currentUserId.value || !roles.isManager.value || target === ChannelAdminRole.OWNER) return false;
  return roles.isOwner.value || target !== ChannelAdminRole.SUPER_ADMIN;
}

function CardHead({ room, uid, profile, close }: CardProps) {
  const isMe = uid === currentUserId.value;
  const nickname = profile?.userInfo?.nickname ?? '';
  return (
    <div class="absolute inset-x-4 top-4 flex justify-between">
      {!isMe && (
        <CompactIconButton
          label={lookupMessage('channel_user_info_report')}
          onPress={() => {
            close();
            void openPage('myReport', { targetId: uid });
          }}
        >
          <Picture name="assets/channel/ic_36_room_report_icon.webp" class="size-6 text-white/50" />
        </CompactIconButton>
      )}
      {mayManage(room, uid) && (
        <CompactIconButton
          label={lookupMessage('my_setting')}
          onPress={() => {
            close();
            void openManageMenu(room, uid, nickname);
          }}
        >
          <Picture name="assets/channel/ico_room_nav_rmanagetheroom.webp" class="size-6" />
        </CompactIconButton>
      )}
    </div>
  );
}

function NameFacts({ username, gender, age }: { username: string; gender: Gender; age: number }) {
  return (
    <div class="flex items-center gap-1">
      <span
        class={`flex h-4.25 items-center gap-0.5 rounded-full px-1 font-semibold text-2xs ${gender === Gender.MALE ? 'bg-[#2F8FFF]' : 'bg-[#FF326C]'}`}
      >
        <Picture name={gender === Gender.MALE ? 'assets/channel/ic_male.webp' : 'assets/channel/ic_female.webp'} class="size-3" />
        {Math.max(age, 1)}
      </span>
      <button
        type="button"
        class="pressable touch-target relative flex h-4.25 items-center gap-1 rounded-full bg-white/10 px-2 text-2xs"
        onClick={() => void copyToClipboard(username)}
      >
        ID: {username}
        <Picture name="assets/my/ic_normal_id_copy_white.webp" class="size-3 opacity-50" />
      </button>
    </div>
  );
}

function CardActions({ room, uid, close }: CardProps) {
  if (uid === currentUserId.value) {
    if (!room.seats.mine.value) return null;
    return (
      <CapsuleButton
        wide
        class="mt-2 bg-white! text-black!"
        icon={<Picture name="assets/channel/user_card_mic_off_ic.png" class="size-6" />}
        onPress={() => {
          close();
          return room.seats.leave();
        }}
      >
        {lookupMessage('release_mic')}
      </CapsuleButton>
    );
  }
  return (
    <div class="mt-2 flex w-full gap-3 *:flex-1">
      <FollowButton uid={uid} close={close} />
      {room.info.micMode.value !== MicMode.MINI_GAME_MODE && (
        <CapsuleButton
          class="bg-linear-to-br! from-[#344CF6] to-[#ED6AFA] text-sm! text-white!"
          icon={<Picture name="assets/channel/user_card_send_ic.png" class="size-6" />}
          onPress={() => {
            close();
            void openPage('channel/present', { present: String(uid) });
          }}
        >
          {lookupMessage('channel_send_gift')}
        </CapsuleButton>
      )}
    </div>
  );
}

function FollowButton({ uid, close }: { uid: bigint; close: () => void }) {
  useEffect(() => void checkRelation(uid, 'room_information'), [uid]);
  const relation = contactOf(uid).value?.relation ?? Relation.RELATION_UNDEFINED;
  const isFollowed = isFollowing(relation);
  async function press() {
    if (isFollowed) {
      close();
      void openPage('chat', { session: `${uid}_1` });
      return;
    }
    try {
      await followUser(uid, 'room_information');
      showLocalizedToast('channel_user_follow_success');
    } catch (error) {
      showRequestError(error);
    }
  }
  return (
    <CapsuleButton
      class="bg-white! text-black! text-sm!"
      icon={<Picture name={isFollowed ? 'assets/order/ico_other_chat.webp' : 'assets/my/ico_other_follow.webp'} class="size-6" />}
      onPress={press}
    >
      {lookupMessage(isFollowed ? 'message_sub_tab_title_message' : isFollowedBy(relation) ? 'follow_back' : 'channel_user_follow')}
    </CapsuleButton>
  );
}
