/*
 * Draws the narrow column from which a conversation or a special panel is chosen. The chosen id
 * lives in a signal owned by the caller: each entry compares its own id with it to look pressed,
 * and writes its id into it on a click. Chats come from the shared chat list, so the column
 * redraws when that list changes. The ids of the special panels share this one signal with session
 * ids and must therefore differ from every session id.
 */
import type { Signal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CountBadge, RedDot } from '#ui/tell/badges';
import { greetingEntrance } from '../greetings/greetings';
import { ChatFace } from '../list/ChatFace';
import { allChats, isMuted, titleOf } from '../list/chatList';
import { ChattingType, getChatInfo } from '../store/chats';

/** Entries that are no conversations: who waits to be greeted, who has greeted the person, and who may hire them */
export const NEWCOMERS = 'newcomers';
export const GREETINGS = 'greetings';
export const CUSTOMERS = 'customers';
/**
 * Ids in this array are not looked up as chats. An id for a further panel has to be added here, or
 * the rail would take it for a session without an entry.
 */
const panels = [NEWCOMERS, GREETINGS, CUSTOMERS];

interface ConversationRailProps {
  selected: Signal<string | undefined>;
  /** The person works as a companion. */
  mayBeHired: boolean | undefined;
}

/** All with whom the person talks, as a narrow column of faces. */
export function ConversationRail({ selected, mayBeHired }: ConversationRailProps) {
  const chats = allChats.value.filter(({ chattingType }) => chattingType !== ChattingType.groupApplications);
  // Whom the person has chosen elsewhere, and never talked with
  const isMissing = !panels.includes(selected.value ?? '') && !chats.some(({ sessionId }) => sessionId === selected.value);
  // The chosen session goes on top when the list lacks it: with three chats and a fourth person
  // chosen, four faces appear, the new one first. An undefined selection would also count as
  // missing, so the rail must be rendered with something selected, as Messages ensures.
  const shown = isMissing ? [getChatInfo(selected.value!), ...chats] : chats;
  // The total is a bigint, hence the 0n default and the Number conversion for the badge. Without
  // an entrance, showEnter is undefined and the entry stays hidden.
  const { showEnter, unreadTotal = 0n } = greetingEntrance.value ?? {};
  return (
    <ul class="scrollbar-none flex w-14 shrink-0 flex-col overflow-y-auto overscroll-contain">
      {showEnter && (
        <Entry id={NEWCOMERS} selected={selected} label={lookupMessage('am_fix_translation_137')} count={Number(unreadTotal)}>
          <Picture name="assets/im/ic_sayhi.webp" class="size-9" />
        </Entry>
      )}
      {mayBeHired && (
        <Entry id={CUSTOMERS} selected={selected} label={lookupMessage('close_friend_im_title')} count={0}>
          <Picture name="assets/close_friend/ico_friendtask.webp" class="size-9" />
        </Entry>
      )}
      {shown.map((chat) => {
        // The box of greetings is a chat in the list, but it takes the id GREETINGS in place of
        // its session id, so choosing it opens the panel and not a conversation.
        const isBox = chat.chattingType === ChattingType.greetingBox;
        const label = isBox ? lookupMessage('im_greeting_title') : titleOf(chat);
        return (
          <Entry
            key={isBox ? GREETINGS : chat.sessionId}
            id={isBox ? GREETINGS : chat.sessionId}
            selected={selected}
            label={label}
            count={chat.unreadCount}
            quiet={isMuted(chat)}
          >
            {isBox ? <Picture name="assets/ugc/ico_im_follow.webp" class="size-9 rounded-full" /> : <ChatFace chat={chat} size={36} />}
          </Entry>
        );
      })}
    </ul>
  );
}

interface EntryProps {
  id: string;
  selected: Signal<string | undefined>;
  label: string;
  /**
   * Zero draws no badge and leaves the unread part out of the spoken label.
   */
  count: number;
  /**
   * Replaces the number with a plain dot. The spoken label still tells the count.
   */
  quiet?: boolean;
  children: ComponentChildren;
}

function Entry({ id, selected, label, count, quiet, children }: EntryProps) {
  const row = useRef<HTMLLIElement>(null);
  const isChosen = selected.value === id;
  // Runs on mount and when the choice changes, not when the list is reordered, so new messages
  // don't pull the column away from where the person has scrolled. With 'nearest', an entry
  // already in view doesn't move.
  useEffect(() => {
    if (isChosen) row.current?.scrollIntoView({ block: 'nearest' });
  }, [isChosen]);
  return (
    <li ref={row}>
      <button
        type="button"
        aria-label={count ? `${label}, ${lookupMessage('control_unread')}: ${count}` : label}
        aria-pressed={isChosen}
        class={`pressable ms-1 flex h-12 w-13 items-center ps-1.5 -outline-offset-2 ${isChosen ? 'rounded-s-card-small bg-fill' : ''}`}
        onClick={() => {
          selected.value = id;
        }}
      >
        <span class="relative">
          {children}
          {count > 0 &&
            (quiet ? <RedDot class="absolute -end-0.5 -top-0.5" /> : <CountBadge count={count} class="absolute -end-2 -top-1" />)}
        </span>
      </button>
    </li>
  );
}
