/*
 * Lays up to two overlays over a conversation: the card of a limit that the caller hands in, and
 * the panel of one that this component may create for itself. Both hang on signals, so they come
 * and go without the parent having to render again.
 */
import { useState } from 'preact/hooks';
import type { OpenPage } from '#core/pages';
import { partOnDemand } from '#ui/partOnDemand';
import type { Conversation } from '../conversation/conversation';
import { isFromPosts } from '../sending/sendText';
import { createBotherLimit } from './botherLimit';
import type { ChatLimit } from './chatLimit';

const ChatLimitCard = partOnDemand(() => import('./ChatLimitCard'));
const BotherLimitPanel = partOnDemand(() => import('./BotherLimitPanel'));

interface LimitsProps {
  chat: Conversation;
  uid: bigint;
  limit: ChatLimit;
  page: OpenPage;
}

/** What keeps strangers from being a nuisance lies over the conversation. */
export function Limits({ chat, uid, limit, page }: LimitsProps) {
  // The initialiser runs once per mount, so the service is asked once and not on each render. A
  // chat or page swapped in later wouldn't be noticed.
  const [bother] = useState(() => (isFromPosts(page.parameters.from_function) ? createBotherLimit(chat, page.scope) : undefined));
  return (
    <>
      {limit.isLimited.value && limit.isCardShown.value && <ChatLimitCard uid={uid} limit={limit} />}
      {bother?.reason.value !== undefined && (
        <BotherLimitPanel reason={bother.reason.value} onQuit={() => page.close(true)} onRanked={bother.ask} />
      )}
    </>
  );
}
