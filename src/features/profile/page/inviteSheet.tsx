/*
 * Opens a sheet that offers people for one kind of relation and invites the one who is pressed.
 * While there is no search result it shows two tabs, friends and recent chats; a result takes the
 * place of both. The lists share one row builder, so a press leads to the same invite step
 * wherever the person was found, and that step closes the sheet and opens the chat only once the
 * invitation is made.
 */
import { signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { followKeyword } from '#core/followKeyword';
import { openPage } from '#core/pages';
import type { Scope } from '#core/scope';
import { inviteToRelation, relationName } from '#features/chat/relations';
import { Relation } from '#features/contacts';
import { RANKED_GAME } from '#features/people/rankedGame';
import { TargetList } from '#features/share/TargetList';
import { findTargets, followContactTargets, recentTargets, type Target } from '#features/share/targets';
import { lookupMessage } from '#l10n';
import type { RelationShipType } from '#proto/friendship/relations_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { LoadingView } from '#ui/lists/StatePlaceholder';
import { showRequestError, showSheet } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { createTabController } from '#ui/pages/tabs';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { SearchField } from '#ui/write/SearchField';

/** Lets the person choose whom to ask to be their partner, bestie or friend. */
export const chooseForRelation = (type: RelationShipType): Promise<void> =>
  showSheet((sheet) => <Candidates type={type} scope={sheet.scope} close={() => sheet.close()} />, { title: relationName(type) });

function Candidates({ type, scope, close }: { type: RelationShipType; scope: Scope; close: () => void }) {
  // Made once and kept by the component, because a search result takes the tab bar and its pages
  // off the screen and both need the same controller when they come back.
  const [tabs] = useState(() => createTabController());
  const [friends] = useState(() => followContactTargets(Relation.FRIEND, scope));
  // The signal and what follows it are made together, once. Made anew with each render, the search
  // would follow a keyword that the field no longer writes to.
  const [{ keyword, found }] = useState(() => {
    const keyword = signal('');
    // A failed search is reported here and does not reject; it then has no people to give, hence
    // the optional access.
    const search = async (text: string) => (await findTargets(text).catch(showRequestError))?.people;
    return { keyword, found: followKeyword(keyword, search, scope) };
  });
  async function invite({ peer, name }: Target) {
    try {
      // Without a truthy answer the sheet stays open, so that somebody else can be chosen.
      if (!(await inviteToRelation(peer.id, name, type))) return;
      close();
      void openPage('chat', { uid: peer.id, name }); // where the answer will be
    } catch (error) {
      showRequestError(error);
    }
  }
  const list = (targets: readonly Target[]) => (
    <TargetList targets={targets} game={RANKED_GAME}>
      {(target) => (
        <CapsuleButton size="small" look="outline" onPress={() => invite(target)}>
          {lookupMessage('share_title_invite')}
        </CapsuleButton>
      )}
    </TargetList>
  );
  // Recent chats can be with other kinds of peers, but an invitation needs the id of a person.
  const people = () => recentTargets().filter(({ peer }) => peer.type === PeerType.USER);
  return (
    <div class="flex h-[75dvh] flex-col">
      <SearchField value={keyword} hint={lookupMessage('search_input_tips')} class="mx-4 mb-2 shrink-0" />
      {found.value ? (
        <div class="min-h-0 flex-1">{list(found.value)}</div>
      ) : (
        <>
          <BadgeTabBar
            controller={tabs}
            tabs={[{ label: lookupMessage('share_section_title_friends') }, { label: lookupMessage('share_section_title_recent_chat') }]}
          />
          <BadgeTabPageView
            controller={tabs}
            class="min-h-0 flex-1"
            pages={[() => (friends.value ? list(friends.value) : <LoadingView />), () => list(people())]}
          />
        </>
      )}
    </div>
  );
}
