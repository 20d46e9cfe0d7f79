import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { UserAvatar } from '#features/people/UserAvatar';
import { GiftWallCard } from '#features/profile/page/GiftWallCard';
import { type GetProfileResponse, Profile } from '#proto/profile/profile_pb';
import { showRequestError, showSheet } from '#ui/overlay';
import type { Room } from '../room';
import { CardActions } from './CardActions';
import { CardBadges } from './CardBadges';
import { CardHead } from './CardHead';
import { CardName } from './CardName';
import { GameFacts } from './GameFacts';
import { QuickGifts } from './QuickGifts';

export interface CardProps {
  room: Room;
  uid: bigint;
  /** Nothing until it has come. */
  profile: GetProfileResponse | undefined;
  close: () => void;
}

/** Shows who somebody in the room is, and what can be done with them. */
export async function showUserCard(room: Room, uid: bigint): Promise<void> {
  const profile = signal<GetProfileResponse | undefined>();
  unaryCall(Profile.method.getProfile, { user: { case: 'uid', value: uid }, requestGameTags: true }).then((response) => {
    profile.value = response;
  }, showRequestError);
  await showSheet((sheet) => <UserCard room={room} uid={uid} profile={profile.value} close={() => sheet.close()} />, {
    name: 'channel_user_card',
    label: 'am_fix_translation_37',
    inRoom: true,
    bare: true,
  });
}

function UserCard(props: CardProps) {
  const { room, uid, profile, close } = props;
  const signature = profile?.userInfo?.signature.replace(/\s*\n\s*/g, ' ');
  return (
    <div class="pt-16">
      <div class="relative flex min-h-54 flex-col items-center gap-3 rounded-t-card-small bg-panel px-4 pt-13 pb-[calc(env(safe-area-inset-bottom)+24px)]">
        <div class="absolute -top-10">
          <UserAvatar uid={uid} size={80} class="rounded-full border-2 border-panel" />
        </div>
        <CardHead {...props} />
        {profile?.userInfo && <CardName room={room} profile={profile} user={profile.userInfo} />}
        <GameFacts game={profile?.gameTags.find(({ id }) => id === room.info.more.value?.tagCollectionId)} class="w-full" />
        {signature && (
          <p dir="auto" class="line-clamp-3 text-center text-white/50 text-xs">
            {signature}
          </p>
        )}
        {profile && <CardBadges uid={uid} profile={profile} />}
        <div class="-mt-4 w-full empty:hidden">
          <GiftWallCard uid={uid} />
        </div>
        <QuickGifts room={room} uid={uid} close={close} />
        <CardActions {...props} />
      </div>
    </div>
  );
}
