/*
 * Puts a whole profile together: the header and game cards on top of a feed, with two tabs that
 * switch between posts and personal details. Fetched data lives in signals made once per uid, and
 * the account's own signals are laid over them when the viewer is the owner. Until there is a
 * profile the page shows a loading or error view, and a deleted account ends in a view of its own.
 * The bar at the bottom depends on whose profile it is and on whether the person was proposed as a
 * playmate.
 */
import { useMemo, useRef, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { myProfile, myUserInfo } from '#features/account';
import { CompanionSkills } from '#features/companions/skills/CompanionSkills';
import { hasDeletedAccount } from '#features/contacts';
import { UploadNotices } from '#features/posts/creator/UploadNotice';
import { FeedList } from '#features/posts/feed/FeedList';
import { createTimeline } from '#features/posts/feed/feeds';
import { NewPostButton } from '#features/posts/NewPostButton';
import { lookupMessage } from '#l10n';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { useHeaderFade } from '#ui/pages/headerFade';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { RedDot } from '#ui/tell/badges';
import { GameCardStrip } from '../gameCards/GameCardStrip';
import { sharedFirst } from '../gameCards/gameCard';
import { Information } from './Information';
import { PlaymateActionBar } from './PlaymateActionBar';
import { ProfileHeader } from './ProfileHeader';
import { profileOf } from './profileOf';
import { UserHomeActionBar } from './UserHomeActionBar';

const DIALOG_AFTER_MS = 800;

/**
 * Made once for the module, so all open profile pages share the mark behind the red dot on the
 * edit button.
 */
const editMark = createNewMark('showed_home_page_edit_red_point', { ofDevice: true });

/** Who somebody is, and what they write. */
export default function ProfilePage({
  parameters: { uid = currentUserId.peek(), groupId, from, isFromPlaymate, show_dialog: wanted },
  page,
  scope,
}: PageProps<'myHome'>) {
  // Made anew only for another uid. The object holds the signals read below, so making it on each
  // render would lose what was loaded.
  const { profile, counts, photos, failure, load } = useMemo(() => profileOf(uid, scope), [uid]);
  // Tied to the uid as well, so that another person's page doesn't inherit the tab chosen on the
  // last one.
  const tabs = useMemo(() => createTabController(), [uid]);
  const timeline = useMemo(() => {
    const posts = createTimeline(uid, scope);
    /** Pulled down, the page asks anew for all that it tells. */
    async function refresh() {
      // While the feed is still 'new', only the posts are asked for. The profile's load isn't
      // awaited, so the pull gesture ends with the posts. peek() reads the state without
      // subscribing to it.
      if (posts.state.peek() !== 'new') void load();
      return posts.refresh();
    }
    // A copy of the feed in which only refresh is replaced. The replacement calls posts.refresh on
    // the original, so it doesn't call itself.
    return { ...posts, refresh };
  }, [uid]);
  // A link can ask people to say something about themselves.
  useState(() => {
    // The initializer of useState runs once, during the first render, so later renders start no
    // second timer. The request counts only on one's own profile; a link naming somebody else does
    // nothing here.
    if (wanted !== 'profile_audio' || uid !== currentUserId.peek()) return;
    // The timer is bound to the page's scope. The recorder is imported only when the timer fires,
    // and the profile is loaded again only if recording ends with a truthy result.
    setScopedTimeout(scope, async () => (await (await import('../voice/recordVoiceCard')).recordVoiceCard()) && load(), DIALOG_AFTER_MS);
  });

  // This return comes after all the hooks of the component. A hook added below it would be skipped
  // for deleted accounts and upset the order that hooks depend on.
  if (profile.value?.userInfo?.isCancel || hasDeletedAccount(uid)) {
    return (
      <div class="flex size-full flex-col">
        <ThemedTopBar />
        <EmptyStateView picture="assets/default/empty_gone.webp" text={lookupMessage('account_deleted_name')} class="my-auto" />
      </div>
    );
  }
  const isMine = uid === currentUserId.value;
  // Index 1 is the second entry of the tab list below. Then the details take the place of the
  // posts; otherwise false is passed on and the feed shows its items.
  const tellsOfPerson = tabs.index.value === 1;
  // What one has just changed about oneself is known before the service tells it.
  const shown = profile.value && { ...profile.value, userInfo: (isMine && myUserInfo.value) || profile.value.userInfo };
  // Stays falsy as long as there is no profile, and the layout below tests it first. An error from
  // a later load therefore doesn't push away a profile that is already shown. One's own game cards
  // come from the account when it has them; for others, sharedFirst gets the viewer's games too.
  const header = shown && (
    <>
      <ProfileHeader profile={shown} counts={counts.value} photos={photos.value} />
      <GameCardStrip
        cards={(isMine && myProfile.value?.gameTags) || sharedFirst(shown.gameTags, myProfile.value?.gameTags)}
        uid={uid}
        isMine={isMine}
        class="mb-2"
      />
      {isMine ? <UploadNotices /> : <CompanionSkills uid={uid} from="playmate_personalpage" class="mb-2" />}
    </>
  );
  // The custom property is handed down to everything inside: 56px plus the top safe area, so an
  // inset of 44px gives 100px.
  return (
    <div class="relative flex size-full flex-col bg-fill [--pinned-at:calc(env(safe-area-inset-top)+56px)]">
      <TopBar uid={uid} groupId={groupId} nickname={shown?.userInfo?.nickname} isMine={isMine} />
      {header ? (
        <div class="min-h-0 flex-1">
          <FeedList
            feed={timeline}
            of="person"
            header={header}
            pinned={
              <BadgeTabBar
                controller={tabs}
                tabs={[{ label: lookupMessage('ugc_tab_my_moments') }, { label: lookupMessage('ugc_tab_my_file') }]}
                class="h-full bg-surface px-2"
              />
            }
            instead={tellsOfPerson && <Information profile={shown} isMine={isMine} />}
            atItems={from === 'ugcPostCreater'}
            onWrite={isMine ? write : undefined}
            emptyText={lookupMessage(isMine ? 'personal_my_moment_empty_tips' : 'personal_user_moment_empty_tips')}
          />
        </div>
      ) : failure.value ? (
        <NetworkErrorView error={failure.value} onRetry={load} />
      ) : (
        <LoadingView />
      )}
      {!isMine &&
        header &&
        (isFromPlaymate ? (
          <PlaymateActionBar uid={uid} nickname={shown.userInfo?.nickname ?? ''} page={page} />
        ) : (
          <UserHomeActionBar uid={uid} nickname={shown.userInfo?.nickname ?? ''} />
        ))}
      {isMine && header && <NewPostButton from="personalPage" />}
    </div>
  );
}

/**
 * Passed to the feed only on one's own profile.
 */
const write = () => openPage('ugcPostCreater', { from: 'personalPage' });

interface TopBarProps {
  uid: bigint;
  groupId: bigint | undefined;
  nickname: string | undefined;
  isMine: boolean;
}

/** Clear over the face; white, with the name, once that has scrolled away. */
function TopBar({ uid, groupId, nickname = '', isMine }: TopBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  // Two thresholds hang on this value. Above 0 the name is drawn with the value as its opacity,
  // and from 0.5 on the white text and the inverted edit icon give way to their normal colours. At
  // 0.3 the name is faintly there while the icons are still white.
  const solid = useHeaderFade(bar, 220, 73);
  return (
    <div ref={bar} class={`absolute inset-x-0 top-0 z-10 ${solid.value < 0.5 ? 'text-white' : ''}`}>
      <ThemedTopBar
        solid={solid.value}
        title={solid.value > 0 && <bdi style={{ opacity: solid.value }}>{nickname}</bdi>}
        actions={
          isMine ? (
            <>
              <CompactIconButton label={lookupMessage('my_photo_new_title')} onPress={() => void openPage('myPhoto')}>
                <Picture name="assets/home/profile_home_photo_entry_icon.webp" class="size-6" />
              </CompactIconButton>
              <CompactIconButton
                label={lookupMessage('my_edit')}
                onPress={() => {
                  // Cleared before the edit page is opened, so the press alone settles the mark;
                  // the opening isn't awaited.
                  editMark.clear();
                  void openPage('my', { source: 'edit' });
                }}
              >
                <Picture name="assets/my/ic_edit_grey.webp" class={`size-6 ${solid.value < 0.5 ? 'brightness-0 invert' : ''}`} />
                {editMark.isDue() && <RedDot size={8} class="absolute end-0 top-0" />}
              </CompactIconButton>
            </>
          ) : (
            <CompactIconButton
              label={lookupMessage('more')}
              onPress={() => void openPage('visitUserSetting', { uid, groupId, name: nickname })}
            >
              <Picture name="assets/my/ico_me_bar_options_up_blank.webp" class="size-6" />
            </CompactIconButton>
          )
        }
      />
    </div>
  );
}
