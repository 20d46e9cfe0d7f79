/*
 * Loads one group and lays out its sections. The page creates the group model once, refreshes it
 * after the first render, and picks a closed, filled, failed or loading view from the model's
 * signals. The sections all get that same model together with the current info, so a change made
 * in one of them that alters the info renders the page again and reaches the others. From here the
 * header leads managers to the editing page, and the faces lead to the member list.
 */
import { useEffect, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { GroupAttribute } from '#proto/group/enums_pb';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { GroupAvatar, largeGroupPicture } from '../GroupAvatar';
import { createGroupModel } from '../group';
import { OnlineCount } from '../members/OnlineCount';
import { GroupAbout } from './GroupAbout';
import { GroupCard, type GroupCardProps } from './GroupCard';
import { GroupJoining, GroupSettings } from './GroupSettings';
import { Membership } from './Membership';

/** As many as fit in one line of the widest column */
const FACES = 9;

/** What a group is, who is in it, and how it is looked after. */
export default function GroupInfoPage({ parameters, scope, page }: PageProps<'group_info_page'>) {
  // The initialiser runs once per mount, so later renders keep the same model and its signals. It
  // is given the page's scope, and a missing group id becomes 0n.
  const [group] = useState(() => createGroupModel(parameters.groupId ?? 0n, scope, parameters.invitation));
  // A failed refresh is swallowed here because the view reads the failure from group.members
  // instead. Keeping the function in state lets the first load and the retry button share it.
  const [load] = useState(() => () => void group.refresh().catch(() => {}));
  // The empty list makes this run once, after the first render, which therefore shows whatever the
  // new model starts with.
  useEffect(load, []);
  const info = group.info.value;
  // The order of the cases matters. Info that has arrived wins over a failed state, so a later
  // refresh that fails does not replace the content with an error; the error view needs both no
  // info and a failure. Info without a name counts as a group that is closed to this person.
  return (
    <div class="flex size-full flex-col bg-fill [--top-bar-ground:transparent]">
      <ThemedTopBar title={lookupMessage('group_info')} />
      {info && !info.name ? (
        <EmptyStateView
          picture="assets/default/empty_closed.webp"
          text={lookupMessage('chat_group_create_group_privacy_section_private_description')}
        />
      ) : info ? (
        <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pb-6">
          <HeaderCard group={group} info={info} />
          {info.memberNumber > 0 && <Members group={group} info={info} />}
          <GroupAbout group={group} info={info} />
          {group.isManager.value && <GroupJoining group={group} info={info} />}
          {info.isInGroup && <GroupSettings group={group} info={info} />}
          <Membership group={group} info={info} invitation={parameters.invitation} leave={() => page.close()} />
        </div>
      ) : group.members.state.value === 'failed' ? (
        <NetworkErrorView error={group.members.error.value} onRetry={load} />
      ) : (
        <LoadingView />
      )}
    </div>
  );
}

/**
 * For managers the whole card opens the editing page: the guard at its end stretches an invisible
 * layer over the section, which is `relative` for that purpose. The picture and the id button
 * carry z-10 to stay above that layer; without it, taps on them would open the editor instead.
 */
function HeaderCard({ group, info }: GroupCardProps) {
  return (
    <section class="relative flex flex-col gap-3 rounded-card bg-surface p-4">
      <div class="flex items-center gap-2">
        <button
          type="button"
          aria-label={lookupMessage('word_photo')}
          class="pressable z-10"
          onClick={({ currentTarget }) => void openPictureViewer([largeGroupPicture(info)], { from: currentTarget })}
        >
          <GroupAvatar group={info} size={48} />
        </button>
        <div class="flex min-w-0 flex-1 flex-col items-start gap-1">
          <p dir="auto" class="max-w-full truncate font-bold text-base">
            {info.name}
          </p>
          {info.groupDisplayId && (
            <button
              type="button"
              class="pressable touch-target z-10 flex items-center gap-1.5 text-xs"
              onClick={() => void copyToClipboard(info.groupDisplayId)}
            >
              <span class="text-ink-quiet">{lookupMessage('group_id_prefix', { content: info.groupDisplayId })}</span>
              <Picture name="assets/group/ic_16_copy.webp" class="size-4 text-ink-quiet" />
            </button>
          )}
        </div>
        {group.isManager.value && (
          <TapGuard
            label={lookupMessage('group_info')}
            class="before:absolute before:inset-0"
            onTap={() => void openPage('update_group_info_page', { chatGroupInfoModel: group })}
          >
            <Picture name="assets/group/ic_arrow_gray_normal_bright.webp" class="size-4 text-ink-faint" />
          </TapGuard>
        )}
      </div>
      <p dir="auto" class="line-clamp-3 border-divider border-t pt-3 text-sm">
        {info.introduction || <span class="text-ink-quiet">{lookupMessage('chat_group_empty_introduction')}</span>}
      </p>
    </section>
  );
}

/** "● 12/40 | Toplimit: 500" */
export const MemberCounts = ({ group, info }: GroupCardProps) => (
  <span class="flex items-center gap-1 font-normal text-ink-quiet text-xs">
    <OnlineCount group={group} members={info.memberNumber} />
    <span class="opacity-30">|</span>
    <span>
      {lookupMessage('group_member_top_limit')} {info.maxMemberNum}
    </span>
  </span>
);

/**
 * Shows the first loaded members as a row of faces that opens the full list.
 */
function Members({ group, info }: GroupCardProps) {
  // Slicing copes with short lists: 4 loaded members give 4 faces, 12 give 9. A member without
  // user info is passed on as uid 0n.
  const uids = group.members.items.value.slice(0, FACES).map(({ userInfo }) => userInfo?.uid ?? 0n);
  // Built before the privacy check because both results use it: an outsider to a private group
  // still sees the counts, but neither the faces nor the way to the list.
  const title = (
    <>
      {lookupMessage('group_members')} <MemberCounts group={group} info={info} />
    </>
  );
  // Who is in a private group is told to its members alone.
  if (!info.isInGroup && info.attribute === GroupAttribute.PRIVATE) return <GroupCard title={title}>{null}</GroupCard>;
  // The faces may wrap, but the box is one face high and hides the rest, so a narrow column shows
  // fewer whole faces and no cut ones. Nine faces of 40 with gaps of 8 need 9 × 40 + 8 × 8 = 424
  // pixels; in 300 pixels six fit, taking 280.
  return (
    <GroupCard title={title}>
      <TapGuard
        label={lookupMessage('group_members')}
        class="flex min-h-18 w-full items-center gap-2 p-4"
        onTap={() => void openPage('group_member_page', { groupId: group.groupId })}
      >
        <span class="flex h-10 flex-1 flex-wrap gap-2 overflow-hidden">
          {uids.map((uid) => (
            <AvatarImage key={String(uid)} uid={uid} size={40} />
          ))}
        </span>
        <Picture name="assets/group/ic_arrow_gray_normal_bright.webp" class="size-4 shrink-0 text-ink-faint" />
      </TapGuard>
    </GroupCard>
  );
}
