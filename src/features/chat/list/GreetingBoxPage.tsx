/*
 * Shows greetings on two tabs, those received and those sent, and lets the person mark all as read
 * after a question. Both tabs share one list component, which is handed a signal and draws
 * ordinary chat rows from it. An empty tab may also suggest completing the profile.
 */
import type { ReadonlySignal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { VList } from 'virtua';
import { openPage, type PageProps } from '#core/pages';
import { myProfile } from '#features/account';
import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { ChatInfo } from '../store/chats';
import { markAllGreetingsRead } from './actions';
import { ChatRow } from './ChatRow';
import { receivedGreetings, sentGreetings } from './chatList';
import { NoChats } from './NoChats';

/** First words from people whom the person doesn't know, and those that nobody has answered yet. */
export default function GreetingBoxPage({ parameters }: PageProps<'multi_conversation'>) {
  // Any tab_index other than zero opens the second tab, so 3 ends up there as well, while a
  // missing one opens the first. The parameter counts just at mount; after that the controller
  // holds the choice.
  const [tabs] = useState(() => createTabController(parameters.tab_index ? 1 : 0));
  async function readAll() {
    const title = lookupMessage('im_greeting_ignore_dialog_title');
    // Nothing is marked unless the dialog is answered with yes. The marking itself isn't waited
    // for.
    if (await showTwoButtonDialog({ title, message: lookupMessage('im_greeting_ignore_dialog_content') })) void markAllGreetingsRead();
  }
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('im_greeting_title')}
        actions={
          <CompactIconButton label={lookupMessage('im_greeting_ignore_dialog_title')} onPress={readAll}>
            <Picture name="assets/im/ico_nav_read.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <BadgeTabBar
        class="px-1"
        controller={tabs}
        tabs={[{ label: lookupMessage('im_greeting_from_other') }, { label: lookupMessage('im_greeting_from_me') }]}
      />
      <BadgeTabPageView
        controller={tabs}
        pages={[() => <Greetings chats={receivedGreetings} />, () => <Greetings chats={sentGreetings} />]}
      />
    </div>
  );
}

/**
 * Takes the signal and not its value, so that reading it here renders this list again and not the
 * whole page.
 */
function Greetings({ chats }: { chats: ReadonlySignal<readonly ChatInfo[]> }) {
  // Reads the signal on each render, so the placeholder gives way as soon as the first greeting
  // arrives.
  if (!chats.value.length)
    return (
      <div class="flex h-full flex-col">
        <NoChats text="im_greeting_empty_tips" class="flex-1 justify-center" />
        <CompletionPrompt />
      </div>
    );
  // Just the rows near the visible part are in the document; the session id as key keeps a row
  // with its chat when the order changes.
  return (
    <VList class="size-full" data={chats.value}>
      {(chat) => <ChatRow key={chat.sessionId} chat={chat} />}
    </VList>
  );
}

/** Enough of a profile to be found by */
const COMPLETE = 80;

/** Who tells little about themselves is greeted by few. */
function CompletionPrompt() {
  // As long as the profile isn't loaded it passes for complete, which keeps the prompt from
  // flashing up. At 79 percent the prompt shows, at 80 it no longer does.
  const percent = myProfile.value?.profileCompletePercent ?? COMPLETE;
  if (percent >= COMPLETE) return null;
  return (
    <section class="mx-4 mb-[calc(env(safe-area-inset-bottom)+58px)] flex flex-col gap-4 rounded-card bg-fill p-4 text-center">
      <h2 class="font-semibold text-sm">{lookupMessage('playmate_want_more_people_to_find_you')}</h2>
      <CapsuleButton look="dark" wide onPress={() => void openPage('main', { tab: 'me' })}>
        {lookupMessage('playmate_perfect_information')}
      </CapsuleButton>
    </section>
  );
}
