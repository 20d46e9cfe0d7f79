/*
 * Opens a sheet with the person's friends and a button beside each that calls that friend into the
 * given room. The list lives as long as the sheet, and so does the memory of who has been invited,
 * so a reopened sheet offers every button again.
 */
import { useSignal } from '@preact/signals';
import { useState } from 'preact/hooks';
import type { OpenPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { Relation } from '#features/contacts';
import { createContactList } from '#features/contacts/lists';
import { PersonRow } from '#features/contacts/PersonRow';
import { lookupMessage } from '#l10n';
import { GameInvite } from '#proto/game/invite/invite_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/** Lets the person call friends into the room to play. */
export async function inviteFriends(channelId: bigint): Promise<void> {
  await showSheet((sheet) => <Friends channelId={channelId} sheet={sheet} />, {
    title: lookupMessage('channel_game_invite_title'),
    height: 480,
    inRoom: true,
    name: 'game_invite',
  });
}

function Friends({ channelId, sheet }: { channelId: bigint; sheet: OpenPage<void> }) {
  // The initializer runs once per mount, so a new render keeps the loaded list.
  const [list] = useState(() => createContactList([Relation.FRIEND], sheet.scope));
  const invited = useSignal<readonly bigint[]>([]);
  async function invite(uid: bigint) {
    try {
      await unaryCall(GameInvite.method.createGameInviteInChannel, { channelId, inviteFriendsUidList: [uid] });
      // Noted only after the service has agreed, so a refused friend can be tried again. The array
      // is replaced, not extended in place, because a signal notifies only when its value is a
      // different one.
      invited.value = [...invited.value, uid];
      showLocalizedToast('channel_game_invite_success');
    } catch (error) {
      showRequestError(error);
    }
  }
  return (
    <PullRefreshList
      list={list}
      class="h-full"
      empty={<EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage('no_friend_tip')} />}
    >
      {(contact) => {
        // Disables the button and changes its label, which keeps a friend from being called twice
        // from one sheet.
        const isInvited = invited.value.includes(contact.uid);
        return (
          <PersonRow contact={contact}>
            <CapsuleButton size="medium" disabled={isInvited} onPress={() => invite(contact.uid)}>
              <span class="text-sm">{lookupMessage(isInvited ? 'channel_game_invite_button_invited' : 'channel_game_invite_button')}</span>
            </CapsuleButton>
          </PersonRow>
        );
      }}
    </PullRefreshList>
  );
}
