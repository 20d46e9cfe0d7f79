/*
 * Lists recent newcomers in a sheet, with one row per person. The list object is created once per
 * opening and filled by a single request, then handed to the pull-to-refresh view, which draws a
 * row for each entry or an empty state when there is none. A row leads three ways, to the person's
 * home page, to a call and to a chat inside the room, all starting from the same uid. Nothing is
 * shared between rows, and nothing is written back to the list.
 */
import { useState } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { chooseCall } from '#features/calls/chooseCall';
import { GenderSign } from '#features/people/GenderSign';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import { Messenger } from '#proto/messenger/messenger_pb';
import type { SayHiNewerDetail } from '#proto/messenger/say_hi_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { UserLevelTag } from '#ui/tell/levelTags';
import { openChatsInRoom } from '../openChat';
import { sessionIdOf, userPeer } from '../store/session';

/**
 * Upper bound on the descriptions joined into one line of a row. Someone with six shows the first
 * four, and someone with two shows both.
 */
const MOST_TAGS = 4;

/** Who has come to the app lately, to be greeted or called from a room. */
export const openNewcomerSheet = (): Promise<void> =>
  showSheet(() => <Newcomers />, {
    name: 'channel_newcomers',
    title: lookupMessage('close_friend_batch_greet_dialog_title'),
    inRoom: true,
    height: 560,
  });

function Newcomers() {
  // The initializer form makes the list on the first draw only. Built directly in the body, each
  // redraw would start over with a new, unloaded list.
  const [list] = useState(() =>
    createPagedList<SayHiNewerDetail>({
      // An entry that comes without userInfo falls back to the key 0n, so two such entries would
      // share one key.
      keyOf: ({ userInfo }) => userInfo?.uid ?? 0n,
      // The request carries no position and the answer hands back nothing but items, so everything
      // the list shows comes from this one call.
      load: async () => ({ items: (await unaryCall(Messenger.method.getSayHiNewerList, {}, { silent: true })).list }),
    }),
  );
  return (
    <PullRefreshList
      list={list}
      class="size-full"
      empty={<EmptyStateView picture="assets/default/empty_messages.webp" text={lookupMessage('am_fix_translation_144')} />}
    >
      {(newcomer) => <Newcomer newcomer={newcomer} />}
    </PullRefreshList>
  );
}

function Newcomer({ newcomer }: { newcomer: SayHiNewerDetail }) {
  // A call is offered only with canOvoChat, while the chat button is there for everyone. The
  // acceptance badge also needs a rate above zero, so someone with canOvoChat and a rate of 0 gets
  // the call button without a badge. The numbers are compared with zero because a bare 0 before &&
  // would be drawn as text.
  const { userInfo, userDesc, online, canOvoChat, acceptRate, countryFlag, levelId } = newcomer;
  // userInfo is a nested message and may be absent. The row is then still drawn, with ID 0 and no
  // name.
  const { uid = 0n, nickname = '', gender } = userInfo ?? {};
  return (
    <article class="mx-4 mb-2.5 flex items-center gap-3 rounded-card bg-white/5 px-4 py-3">
      <button type="button" aria-label={nickname} class="pressable" onClick={() => void openPage('myHome', { uid, name: nickname })}>
        <UserAvatar uid={uid} size={50} gender={gender}>
          {online && (
            <span
              role="img"
              aria-label={lookupMessage('online')}
              class="absolute inset-e-1 top-1 size-2 rounded-full bg-accent ring-1 ring-white"
            />
          )}
        </UserAvatar>
      </button>
      <div class="flex min-w-0 flex-1 flex-col gap-1">
        <span class="flex items-center gap-1">
          <b dir="auto" class="truncate text-sm">
            {nickname}
          </b>
          <GenderSign gender={gender} class="size-3.5" />
        </span>
        <span dir="ltr" class="w-fit text-2xs text-ink-quiet">
          ID {String(uid)}
        </span>
        <span class="flex items-center gap-1 text-2xs">
          {countryFlag && <span class="text-sm">{countryFlag}</span>}
          {levelId > 0 && <UserLevelTag level={levelId} />}
          {canOvoChat && acceptRate > 0 && (
            <span class="flex items-center gap-0.5 rounded-full bg-violet px-1.5 text-white">
              <Picture name="assets/channel/channel_newer_item_video_call.webp" class="size-3" />
              {acceptRate}%
            </span>
          )}
        </span>
        {userDesc.length > 0 && (
          <span dir="auto" class="truncate text-2xs text-accent">
            {userDesc.slice(0, MOST_TAGS).join(' | ')}
          </span>
        )}
      </div>
      {canOvoChat && (
        <CompactIconButton label={`${lookupMessage('call_video')}: ${nickname}`} onPress={() => chooseCall(uid)}>
          <Picture name="assets/channel/channel_newer_item_video_call.webp" class="size-8.5" />
        </CompactIconButton>
      )}
      <CompactIconButton
        label={`${lookupMessage('channel_user_say_hi')}: ${nickname}`}
        onPress={() => openChatsInRoom(sessionIdOf(userPeer(uid)))}
      >
        <Picture name="assets/channel/channel_newer_item_chat.webp" class="size-8.5" />
      </CompactIconButton>
    </article>
  );
}
