/*
 * Opens a sheet with two tabs, messages and friends, and decides which conversation is shown
 * first. One signal, selected, ties the parts together: the rail, the panels and the friends tab
 * write it, and Messages reads it to pick the panel. While it is unset, an effect looks for a
 * first chat each time the lists it has read change, and a late answer about companion work can
 * fill it too. Once set, neither of these overrides it.
 */
import { type Signal, useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { type OpenPage, openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { isCompanion } from '#features/companions/isCompanion';
import { Relation } from '#features/contacts';
import { createContactList } from '#features/contacts/lists';
import { PersonRow } from '#features/contacts/PersonRow';
import { lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { useFetched } from '#ui/lists/useFetched';
import { showSheet } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { greetingEntrance } from '../greetings/greetings';
import { allChats, receivedGreetings } from '../list/chatList';
import { isGathered } from '../list/GatheredRow';
import { sessionIdOf, userPeer } from '../store/session';
import { ConversationPanel } from './ConversationPanel';
import { ConversationRail, CUSTOMERS, GREETINGS, NEWCOMERS } from './ConversationRail';
import { CustomersPanel, GreetingsPanel, NewcomersPanel } from './panels';

/** Lets the person talk with others while the room goes on: whom they choose stands beside the list of all. */
export const openFloatingChat = (sessionId?: string): Promise<void> =>
  showSheet((sheet) => <FloatingChat sheet={sheet} first={sessionId} />, {
    name: 'floatChat',
    label: 'title_message',
    height: 640,
    inRoom: true,
    bare: true,
  });

/**
 * Picks the first chat that isn't gathered, then the received greetings, then the waiting
 * newcomers. With two gathered chats and one received greeting, for instance, it gives GREETINGS.
 * Undefined means there is nothing to show yet.
 */
function firstChat(): string | undefined {
  const chat = allChats.value.find((one) => !isGathered(one));
  if (chat) return chat.sessionId;
  if (receivedGreetings.value.length) return GREETINGS;
  return greetingEntrance.value?.showEnter ? NEWCOMERS : undefined;
}

function FloatingChat({ sheet, first }: { sheet: OpenPage<void>; first: string | undefined }) {
  const [tabs] = useState(() => createTabController());
  // The signal takes first as its starting value on the first render. A session id given by the
  // opener thus wins over firstChat.
  const selected = useSignal(first);
  // The messages may still be on their way.
  useSignalEffect(() => {
    // While nothing is selected, firstChat reads the list signals inside the effect and so
    // subscribes to them, and the effect runs again when chats arrive. Once there is a value, ??=
    // skips firstChat, and later messages can't switch the conversation under the person.
    selected.value ??= firstChat();
  });
  // Undefined until the answer is there. Using peek reads the user id without subscribing this
  // component to it.
  const mayBeHired = useFetched(() => isCompanion(currentUserId.peek()));
  useEffect(() => {
    // A last resort for a companion with no chats: it applies if nothing has been selected by the
    // time the answer comes. Chats that load later don't replace it.
    if (mayBeHired) selected.value ??= CUSTOMERS;
  }, [mayBeHired]);
  return (
    <div class="flex h-full flex-col overflow-hidden rounded-t-sheet bg-surface">
      <header class="flex shrink-0 items-center ps-1 pe-3">
        <BadgeTabBar
          controller={tabs}
          class="min-w-0 flex-1"
          tabs={[{ label: lookupMessage('title_message') }, { label: lookupMessage('friends') }]}
        />
        <CompactIconButton label={lookupMessage('close')} class="size-11" onPress={() => sheet.close()}>
          <Picture name="assets/channel/general_close.webp" class="size-6" />
        </CompactIconButton>
      </header>
      {tabs.index.value ? (
        <Friends
          sheet={sheet}
          onChoose={(uid) => {
            // Selecting first and then going back to tab 0 brings up Messages with the friend's
            // conversation. A friend without a chat so far is put on top of the rail.
            selected.value = sessionIdOf(userPeer(uid));
            tabs.select(0);
          }}
        />
      ) : (
        <Messages sheet={sheet} selected={selected} mayBeHired={mayBeHired} />
      )}
    </div>
  );
}

interface MessagesProps {
  sheet: OpenPage<void>;
  selected: Signal<string | undefined>;
  mayBeHired: boolean | undefined;
}

function Messages({ sheet, selected, mayBeHired }: MessagesProps) {
  const chosen = selected.value;
  // This return also guards the rail below, which relies on a selection being present.
  if (!chosen)
    return (
      <EmptyStateView
        picture="assets/default/empty_messages.webp"
        class="flex-1"
        text={lookupMessage('no_friend_tip')}
        action={lookupMessage('invite_friends')}
        onAction={() => void openPage('invite_friend')}
      />
    );
  // The key on ConversationPanel is essential: it remounts the panel for each session, which ends
  // the old scope and builds a new peer, conversation and group model. Without it, the panel would
  // go on showing the session it was first mounted with.
  return (
    <div class="flex min-h-0 flex-1">
      <ConversationRail selected={selected} mayBeHired={mayBeHired} />
      <div class="@container flex min-w-0 flex-1 flex-col rounded-ss-card-small bg-fill">
        {chosen === NEWCOMERS ? (
          <NewcomersPanel />
        ) : chosen === CUSTOMERS ? (
          <CustomersPanel selected={selected} />
        ) : chosen === GREETINGS ? (
          <GreetingsPanel selected={selected} />
        ) : (
          <ConversationPanel key={chosen} sessionId={chosen} sheet={sheet} />
        )}
      </div>
    </div>
  );
}

function Friends({ sheet, onChoose }: { sheet: OpenPage<void>; onChoose: (uid: bigint) => void }) {
  // Made once per mount and tied to the sheet's scope, not to this tab.
  const [list] = useState(() => createContactList([Relation.FRIEND], sheet.scope));
  return (
    <PullRefreshList
      list={list}
      class="min-h-0 flex-1"
      empty={<EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage('no_friend_tip')} />}
    >
      {(contact) => (
        <PersonRow contact={contact}>
          <CompactIconButton label={lookupMessage('chat_group')} class="size-10" onPress={() => onChoose(contact.uid)}>
            <Picture name="assets/order/ico_other_chat.webp" class="size-6 text-ink-quiet" />
          </CompactIconButton>
        </PersonRow>
      )}
    </PullRefreshList>
  );
}
