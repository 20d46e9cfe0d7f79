/*
 * Lists the people one has blocked and lets each be unblocked after a confirmation. The list is
 * loaded through a paged list that the page keeps while it is open. Unblocking changes the service
 * first and then takes the row out of the loaded items, without loading again. A tap on the person
 * opens their page, and the button beside it removes the block.
 */
import { useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { setBlocked } from '#features/contacts/blocking';
import { lookupMessage } from '#l10n';
import type { UserInfo } from '#proto/core/user_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';

/** Whom one has blocked, each to be let come near again. */
export default function BlacklistPage(_: PageProps<'mySettingBlackList'>) {
  // Created once, since a new list with each render would lose the loaded rows. The load passes on
  // nothing but items, so the whole blocklist comes as one page.
  const [people] = useState(() =>
    createPagedList<UserInfo, never>({
      load: async () => ({ items: (await unaryCall(Friendship.method.getBlocklist, {})).userInfoList }),
      keyOf: ({ uid }) => uid,
    }),
  );
  async function unblock(uid: bigint) {
    // Declining ends here, before the service is asked, and the row stays.
    if (!(await showTwoButtonDialog({ title: lookupMessage('my_remove_blacklist'), message: lookupMessage('my_remove_onfirm') }))) return;
    try {
      await setBlocked(uid, false);
      // Comes after the awaited call, so a failure keeps the person in the list. The filter makes
      // a new array because a signal tells its readers only of a new value, not of a change inside
      // the old one.
      people.items.value = people.items.value.filter((person) => person.uid !== uid);
      showLocalizedToast('my_block_remove_success');
    } catch (error) {
      showRequestError(error);
    }
  }
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('my_blacklist')} />
      <PullRefreshList
        list={people}
        empty={<EmptyStateView picture="assets/default/empty_peace.webp" text={lookupMessage('group_member_empty')} />}
        class="min-h-0 flex-1"
      >
        {({ uid, nickname }) => (
          <div class="flex items-center gap-3 px-4 py-3">
            <TapGuard class="flex min-w-0 flex-1 items-center gap-3" onTap={() => openPage('myHome', { uid })}>
              <AvatarImage uid={uid} size={48} />
              <bdi class="line-clamp-2 font-medium text-base">{nickname}</bdi>
            </TapGuard>
            <CompactIconButton label={lookupMessage('control_remove')} onPress={() => unblock(uid)}>
              <Picture name="assets/my/ic_24_room_list_delete_dark.webp" class="size-6" />
            </CompactIconButton>
          </div>
        )}
      </PullRefreshList>
    </div>
  );
}
