/*
 * Lists the people who have asked to join a group and lets a manager accept or decline them, one
 * by one or all together. The list is fetched in pages with the cursor the service returns, and
 * each row's buttons and the two at the bottom end in the same reply function. An answered
 * application is taken out of the list here, without fetching it again.
 */
import { useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { ApplicationAction } from '#proto/group/applications_pb';
import { Group } from '#proto/group/group_pb';
import type { ApplicationInfo } from '#proto/group/pushes_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showRequestError } from '#ui/overlay';
import { PullRefreshList } from '#ui/PullRefreshList';
import { createPagedList } from '#ui/pagedList';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { TapGuard } from '#ui/TapGuard';
import { ThemedTopBar } from '#ui/ThemedTopBar';

/** Who would like to join a group; whoever looks after it decides. */
export default function ApplicationsPage({ parameters: { groupId = 0n } }: PageProps<'group_applications_page'>) {
  // Made once for the page, so that a render keeps the pages already fetched and the place reached
  // in them. The group id is the one from the first render.
  const [list] = useState(() =>
    createPagedList<ApplicationInfo, bigint>({
      // Names an application by its own id and not by the person's uid; reply uses the same id to
      // find the row it has to remove.
      keyOf: ({ applicationId }) => applicationId,
      async load(loadMore) {
        const answer = await unaryCall(Group.method.getApplicationList, { groupId, loadMore });
        // The cursor is a bigint, and 0n counts as false: an answer with loadMore 0n gives next as
        // undefined, while 25n is kept for the next request.
        return { items: answer.applicationList, next: answer.loadMore || undefined };
      },
    }),
  );
  /** 0n answers all. */
  async function reply(action: ApplicationAction, applicationId = 0n) {
    // The list changes after the service has agreed. If the call fails, the rows stay as they
    // were, the error is shown, and the person can press again.
    try {
      await unaryCall(Group.method.replyApplication, { groupId, action, applicationId });
      // With applications 5, 6 and 7 on show, an answer to 6n leaves 5 and 7. Without an id the
      // whole list is emptied, which also takes away the two buttons at the bottom, since they
      // need at least one row.
      list.items.value = applicationId ? list.items.value.filter((one) => one.applicationId !== applicationId) : [];
    } catch (error) {
      showRequestError(error);
    }
  }
  // The names are taken out of the enum for the four buttons below. The row buttons pass their
  // applicationId; the bottom ones leave it out and so send 0n.
  const { ACTION_ACCEPT, ACTION_REJECT } = ApplicationAction;
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('chat_group_join_group_applications')} />
      <PullRefreshList list={list} class="min-h-0 flex-1">
        {({ applicationId, uid, nickname, joinReason }) => (
          <div class="flex items-center gap-3 px-4 py-3">
            <TapGuard
              class="flex min-w-0 flex-1 items-center gap-3 text-start"
              onTap={() => void openPage('myHome', { uid, name: nickname, groupId })}
            >
              <AvatarImage uid={uid} size={48} />
              <span class="flex min-w-0 flex-col items-start gap-1">
                <span dir="auto" class="max-w-full truncate font-semibold text-base">
                  {nickname}
                </span>
                <span dir="auto" class="line-clamp-3 text-ink-quiet text-xs">
                  {joinReason || lookupMessage('chat_group_application_desc')}
                </span>
              </span>
            </TapGuard>
            <CapsuleButton size="small" look="quiet" onPress={() => reply(ACTION_REJECT, applicationId)}>
              {lookupMessage('chat_group_decline')}
            </CapsuleButton>
            <CapsuleButton size="small" look="dark" onPress={() => reply(ACTION_ACCEPT, applicationId)}>
              {lookupMessage('chat_group_approve')}
            </CapsuleButton>
          </div>
        )}
      </PullRefreshList>
      {list.items.value.length > 0 && (
        <div class="flex gap-4 p-4 pb-[calc(env(safe-area-inset-bottom)+16px)] *:flex-1">
          <CapsuleButton look="quiet" onPress={() => reply(ACTION_REJECT)}>
            {lookupMessage('chat_group_decline_all')}
          </CapsuleButton>
          <CapsuleButton look="dark" onPress={() => reply(ACTION_ACCEPT)}>
            {lookupMessage('chat_group_approve_all')}
          </CapsuleButton>
        </div>
      )}
    </div>
  );
}
