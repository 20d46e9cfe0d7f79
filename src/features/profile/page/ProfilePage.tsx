import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { toChatByUid } from '#features/chat';
import { CompanionSkills } from '#features/companions/CompanionSkills';
import { FollowButton } from '#features/contacts/FollowButton';
import { FeedList } from '#features/posts/FeedList';
import { createTimeline } from '#features/posts/feeds';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import type { GetUserCountsResp } from '#proto/friendship/follows_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { type GetProfileResponse, Profile } from '#proto/profile/profile_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { ThemedTopBar } from '#ui/ThemedTopBar';

/** Who somebody is, and what they write. */
export default function ProfilePage({ parameters: { uid = currentUserId.peek() }, scope }: PageProps<'myHome'>) {
  const profile = useSignal<GetProfileResponse | undefined>(undefined);
  const counts = useSignal<GetUserCountsResp | undefined>(undefined);
  const failed = useSignal(false);
  const timeline = useMemo(() => createTimeline(uid, scope), [uid]);

  async function load() {
    failed.value = false;
    try {
      [profile.value, counts.value] = await Promise.all([
        unaryCall(Profile.method.getProfile, { user: { case: 'uid', value: uid }, requestGameTags: true }),
        unaryCall(Friendship.method.getUserCounts, { uid }),
      ]);
    } catch {
      failed.value = true;
    }
  }
  useEffect(() => void load(), [uid]);

  const isMine = uid === currentUserId.value;
  const header = profile.value && (
    <>
      <Header profile={profile.value} counts={counts.value} />
      <CompanionSkills uid={uid} />
    </>
  );
  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={profile.value?.userInfo?.nickname} />
      {header ? (
        <div class="min-h-0 flex-1">
          <FeedList
            feed={timeline}
            header={header}
            emptyText={lookupMessage(isMine ? 'personal_my_moment_empty_tips' : 'personal_user_moment_empty_tips')}
          />
        </div>
      ) : failed.value ? (
        <NetworkErrorView onRetry={load} />
      ) : (
        <LoadingView />
      )}
      {!isMine && header && (
        <div class="flex shrink-0 items-center justify-center gap-4 bg-surface px-4 pt-2 pb-[max(12px,env(safe-area-inset-bottom))] shadow-sm">
          <FollowButton uid={uid} source="profile" />
          <CapsuleButton class="min-w-40" onPress={() => toChatByUid(uid)}>
            {lookupMessage('channel_type_chat')}
          </CapsuleButton>
        </div>
      )}
    </div>
  );
}

function Header({ profile, counts }: { profile: GetProfileResponse; counts: GetUserCountsResp | undefined }) {
  const user = profile.userInfo;
  if (!user) return null;
  const numbers = [
    [lookupMessage('friends'), counts?.friendsCount],
    [lookupMessage('following'), counts?.followingCount],
    [lookupMessage('followers'), counts?.followerCount],
  ] as const;
  const isWoman = user.gender === Gender.FEMALE;
  return (
    <section class="mb-2 bg-linear-to-b from-accent/20 to-60% to-surface px-4 pt-4 pb-4">
      <div class="flex items-center gap-4">
        <button type="button" aria-label={user.nickname} onClick={() => void openPictureViewer([avatarUrl('user', user.uid, '')])}>
          <AvatarImage uid={user.uid} size={80} class="rounded-full ring-4 ring-surface" />
        </button>
        <div class="min-w-0 flex-1">
          <h2 class="line-clamp-2 font-bold text-xl">
            <bdi>{user.nickname}</bdi>
          </h2>
          <p class="mt-1 flex items-center gap-2 text-ink-quiet text-xs">
            <span class={`inline-flex items-center gap-1 rounded-full px-2 py-0.5 text-surface ${isWoman ? 'bg-pink' : 'bg-link'}`}>
              {lookupMessage(isWoman ? 'login_gender_girl' : 'login_gender_boy')}
              {user.age > 0 && ` ${user.age}`}
            </span>
            ID: {user.username}
          </p>
        </div>
        {user.uid === currentUserId.value && (
          <button type="button" aria-label={lookupMessage('my_setting')} class="touch-target" onClick={() => void openPage('mySetting')}>
            <Picture name="assets/home/ic_setting.webp" class="size-6" />
          </button>
        )}
      </div>
      {user.signature && (
        <p dir="auto" class="mt-3 whitespace-pre-wrap break-words text-sm">
          {user.signature}
        </p>
      )}
      <dl class="mt-4 grid grid-cols-3 text-center">
        {numbers.map(([label, count]) => (
          <div key={label} class="flex flex-col-reverse">
            <dt class="text-ink-quiet text-xs">{label}</dt>
            <dd class="font-bold text-base">{count ?? '–'}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
