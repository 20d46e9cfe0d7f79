import { signal } from '@preact/signals';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import { type GetProfileResponse, Profile } from '#proto/profile/profile_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { Room } from '../room';

export async function showUserCard(room: Room, uid: bigint): Promise<void> {
  const profile = signal<GetProfileResponse | undefined>();
  unaryCall(Profile.method.getProfile, { user: { case: 'uid', value: uid } }).then((response) => {
    profile.value = response;
  }, showRequestError);
  await showSheet((sheet) => <UserCard room={room} uid={uid} profile={profile.value} onDone={() => sheet.close()} />, {
    name: 'channel_user_card',
    inRoom: true,
  });
}

function UserCard({ uid, profile, onDone }: { room: Room; uid: bigint; profile: GetProfileResponse | undefined; onDone: () => void }) {
  const person = profile?.userInfo;
  const isMe = uid === currentUserId.value;
  return (
    <div class="flex min-h-54 flex-col items-center gap-4 px-4 pb-6">
      <AvatarImage uid={uid} size={72} />
      <h2 class="font-semibold text-lg">{person?.nickname}</h2>
      <p class="text-center text-ink-quiet text-xs">{person?.signature}</p>
      {!isMe && (
        <CapsuleButton
          wide
          onPress={async () => {
            await unaryCall(Friendship.method.follow, { toUid: uid });
            showLocalizedToast('channel_user_follow_success');
            onDone();
          }}
        >
          {lookupMessage('channel_user_follow')}
        </CapsuleButton>
      )}
      {isMe && (
        <CapsuleButton wide onPress={() => void openPage('myHome', { uid })}>
          {lookupMessage('message')}
        </CapsuleButton>
      )}
    </div>
  );
}
