/*
 * Lists who has applied to one group or to all, with buttons to approve or decline one applicant
 * or everybody. The page itself only draws: loading, sorting, pushes and answers are the work of
 * the object from createApplications, which lives as long as the page's scope. Since that object
 * keeps the applications of a group together, a heading is needed just where the group changes.
 */
import { useState } from 'preact/hooks';
import { momentText } from '#core/clock';
import { openPage, type PageProps } from '#core/pages';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import type { ApplicationInfo } from '#proto/group/pushes_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { RedDot } from '#ui/tell/badges';
import { createApplications } from './applications';

/** Who would like to join a group, or any of the person's groups; whoever looks after it decides. */
export default function ApplicationsPage({ parameters: { groupId = 0n }, scope }: PageProps<'group_applications_page'>) {
  // The initializer runs once per mounted page. Calling createApplications in each render would
  // subscribe to pushes again and begin with an empty list. A groupId of 0n stands for all groups.
  // The scope is handed over because its end stops the subscription and marks the applications as
  // read.
  const [applications] = useState(() => createApplications(groupId, scope));
  const { list } = applications;
  // The same sorted items are read here and in the list, so that index - 1 below finds the row
  // above. For the first row that is undefined, which differs from any group id, so the first
  // heading is always drawn.
  const items = list.items.value;
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('chat_group_join_group_applications')} />
      <PullRefreshList list={list} class="min-h-0 flex-1">
        {(application, index) => (
          <>
            {items[index - 1]?.groupId !== application.groupId && (
              <h2 dir="auto" class="px-4 py-2 font-bold text-sm">
                {application.groupName}
              </h2>
            )}
            <Application application={application} isNew={applications.isNew(application)} onTap={applications.markRead} />
            <div class="mx-4 flex justify-end gap-4 border-divider border-b pb-4">
              <CapsuleButton size="small" look="quiet" onPress={() => applications.reply(application, false)}>
                {lookupMessage('chat_group_decline')}
              </CapsuleButton>
              <CapsuleButton size="small" look="dark" onPress={() => applications.reply(application, true)}>
                {lookupMessage('chat_group_approve')}
              </CapsuleButton>
            </div>
          </>
        )}
      </PullRefreshList>
      {items.length > 0 && (
        <div class="flex gap-4 p-4 pb-[calc(env(safe-area-inset-bottom)+16px)] *:flex-1">
          <CapsuleButton look="quiet" onPress={() => applications.replyToAll(false)}>
            {lookupMessage('chat_group_decline_all')}
          </CapsuleButton>
          <CapsuleButton look="dark" onPress={() => applications.replyToAll(true)}>
            {lookupMessage('chat_group_approve_all')}
          </CapsuleButton>
        </div>
      )}
    </div>
  );
}

interface ApplicationProps {
  application: ApplicationInfo;
  isNew: boolean;
  onTap: () => unknown;
}

/**
 * Draws one applicant. applyAt is in seconds and is multiplied by 1000 for momentText. The last
 * three characters of the result are then cut off, so a text ending in 14:05:09 would end in
 * 14:05.
 */
function Application({ application: { uid, nickname, gender, joinReason, applyAt, groupId }, isNew, onTap }: ApplicationProps) {
  return (
    <TapGuard
      class="flex w-full items-center gap-3 px-4 py-3 text-start"
      onTap={() => {
        // This marks the whole list as seen and not just this row, so the dots of the other rows
        // go too. It isn't awaited, and the profile opens without waiting for the time to be
        // stored.
        void onTap();
        void openPage('myHome', { uid, name: nickname, groupId });
      }}
    >
      <UserAvatar uid={uid} size={48} gender={gender} />
      <span class="flex min-w-0 flex-1 flex-col gap-0.5">
        <span class="flex items-center gap-2">
          <span dir="auto" class="min-w-0 flex-1 truncate font-semibold text-sm">
            {nickname}
          </span>
          <time dir="ltr" class="shrink-0 text-2xs text-ink-quiet">
            {momentText(Number(applyAt) * 1000).slice(0, -':00'.length)}
          </time>
        </span>
        <span class="flex items-center gap-1">
          <span dir="auto" class="line-clamp-3 min-w-0 flex-1 text-ink-quiet text-xs">
            {joinReason || lookupMessage('chat_group_application_desc')}
          </span>
          {isNew && <RedDot size={8} class="shrink-0" />}
        </span>
      </span>
    </TapGuard>
  );
}
