/*
 * Draws the input bar of a conversation and ties its parts to one shared draft, which holds the
 * text, the quoted message and the open panel. The text field, the tools and the panels all read
 * and write that draft, so opening a panel takes focus from the field and focusing the field
 * closes the panel. Sending hands the text to sendText and empties the draft once the message is
 * accepted. What must outlive a redraw or end with the page is bound to the page's scope, and
 * leaving the page first passes through the panel and any unanswered game questions.
 */
import { useSignalEffect } from '@preact/signals';
import { useEffect, useRef, useState } from 'preact/hooks';
import { mentionPlainText, parseMentions } from '#core/mentions';
import type { OpenPage } from '#core/pages';
import { checkRelation } from '#features/contacts';
import { mayTakeBack, takeBack, waitingQuestions } from '#features/games/invitations/answering';
import type { GroupModel } from '#features/groups/group';
import { intimacyWith } from '#features/people/standing';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { leaveInPeaceWhile, showLocalizedToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';
import { RichTextField, type RichTextHandle } from '#ui/write/RichTextField';
import type { Conversation } from '../conversation/conversation';
import type { ChatLimit } from '../limits/chatLimit';
import { sendVoice } from '../sending/media';
import { LONGEST_TEXT, sendText, sourceOf } from '../sending/sendText';
import { ConfidantButton } from './ConfidantButton';
import { InputPanel } from './InputPanel';
import { QuotedMessageBar } from './QuotedMessageBar';
import { showPairStickers } from './showPairStickers';
import { ToolRow } from './ToolRow';
import { wantsTeamUpTip } from './teamUpTip';
import { type Panel, toolsFor } from './tools';
import { useMentions } from './useMentions';
import { VoiceBar } from './VoiceBar';
import { createVoiceRecorder } from './voiceRecorder';

const TIP_MS = 5000;

interface ChatInputProps {
  chat: Conversation;
  page: OpenPage;
  /** The group whose members can be mentioned */
  group?: GroupModel | undefined;
  /** Closes the input while somebody has had enough messages from a stranger. */
  limit?: ChatLimit | undefined;
}

/** Everything with which one says something in a conversation. */
export function ChatInput({ chat, page, group, limit }: ChatInputProps) {
  const { peer, draft } = chat;
  // Made once, on the first draw, so a redraw doesn't replace a recorder that is in use. It keeps
  // the peer of that first draw.
  const [recorder] = useState(() => createVoiceRecorder(page.scope, (clip, seconds) => sendVoice(peer, clip, seconds)));
  const { panel } = draft;
  // useState serves here only to run something once, during the first draw. Its value is unused.
  useState(() => leaveInPeaceWhile(() => panel.peek() !== undefined, page.scope));
  const field = useRef<RichTextHandle>(null);
  const isGroup = peer.type === PeerType.GROUP;

  // Runs once after mounting, for single peers only. The void keeps a result from being returned
  // to useEffect, which would take it for a cleanup function.
  useEffect(() => void (isGroup || checkRelation(peer.id, 'chat')), []);

  // 0 for a group and undefined while no closeness is known. Both are falsy, so the effect below
  // does nothing until there is a level, and runs again when the level changes.
  const closeness = isGroup ? 0 : intimacyWith(peer.id)?.badgeLevel;
  useEffect(() => {
    if (closeness) void showPairStickers(peer, page, () => (panel.value = 'emojis'));
  }, [closeness]);

  const close = () => {
    panel.value = undefined;
  };
  // "Back" closes a panel first.
  page.mayLeave = () => {
    // Must be read before close(), which resets the panel. The other way round isOpen would always
    // be false, and "back" would leave the page with a panel still open.
    const isOpen = panel.peek() !== undefined;
    close();
    // An open panel gives false, so the page stays. Without one, leaving is free if no question
    // waits, and otherwise depends on what mayTakeBack answers.
    return !isOpen && (!waitingQuestions(chat.messages.peek()).length || mayTakeBack().then(Boolean));
  };
  // So does a tap on what is above it.
  const bar = useRef<HTMLDivElement>(null);
  useSignalEffect(() => {
    // Reading the value subscribes the effect, so the listener exists only while a panel is open.
    // Each change of panel runs the cleanup before the effect runs anew.
    if (!panel.value) return;
    const look = (tap: MouseEvent) => {
      // What was tapped may have been drawn anew since, so it counts where it stood then.
      if (page.isOnTop.peek() && !tap.composedPath().includes(bar.current!)) close();
    };
    document.addEventListener('click', look);
    return () => document.removeEventListener('click', look);
  });

  // Who is gone doesn't wait for an answer to whether they play.
  useState(() => page.scope.own(() => takeBack(waitingQuestions(chat.messages.peek()))));

  useMentions(draft.text, field, page, group);
  // Quoting a message moves the focus to the field, and that focus also closes an open panel
  // through onFocusIn.
  useSignalEffect(() => {
    if (draft.quoted.value) field.current?.focus();
  });
  // Remembers the last state so that the toast shows once per crossing. Going from the limit to
  // one character over shows it, typing further doesn't, and going back under and over again does.
  const wasTooLong = useRef(false);
  useSignalEffect(() => {
    // Measures the text with mentions in their plain form, not the raw draft. Nothing is cut off
    // here.
    const isTooLong = mentionPlainText(draft.text.value).length > LONGEST_TEXT;
    if (isTooLong && !wasTooLong.current) showLocalizedToast('im_input_limit');
    wasTooLong.current = isTooLong;
  });

  function send() {
    const text = draft.text.value;
    const sending = sendText(chat, text, { source: sourceOf(page.parameters.from_function) });
    // Nothing was sent, so the draft stays as it is.
    if (!sending) return;
    // Cleared without waiting for arrival, so the next message can be typed at once. The text was
    // copied beforehand because the tip below still needs it.
    draft.text.value = '';
    // The tip waits until the message has arrived, and is dropped if the page has ended by then,
    // as its anchor would be gone.
    void sending.then((hasArrived) => hasArrived && !page.scope.ended && proposeGame(text));
  }
  function proposeGame(text: string) {
    const tool = bar.current?.querySelector('[data-panel=games]');
    // The tool is looked up first. Where the bar has no games tool there is nothing to point at,
    // and wantsTeamUpTip isn't asked.
    if (tool && wantsTeamUpTip(chat.sessionId, text))
      showAnchoredPopup(tool, lookupMessage('im_chatting_let_team_up_tip'), { duration: TIP_MS });
  }
  // Returns a handler for one panel. Pressing the tool of the open panel closes it, and pressing
  // another switches straight over.
  const toggle = (next: Panel) => () => {
    if (panel.value === next) return close();
    // Taking the focus away lets an on-screen keyboard go before the panel opens.
    (document.activeElement as HTMLElement | null)?.blur();
    panel.value = next;
  };

  // Spaces alone leave the send button disabled. The Enter key calls send() without this check.
  const hasText = draft.text.value.trim() !== '';
  // While recording, the text row is hidden with its place kept, so the field stays mounted. Under
  // a limit, the row is inert and a transparent button over the whole bar catches the taps and
  // shows the limit's card. With the emojis open, their button focuses the field instead, and that
  // focus closes the panel.
  return (
    <div ref={bar} class="relative bg-surface pb-[env(safe-area-inset-bottom)] shadow-[0_-1px_0_var(--color-divider)]">
      <QuotedMessageBar chat={chat} />
      {/* An open keyboard closes too. */}
      <div inert={limit?.isLimited.value} class="relative">
        <div class={`flex items-end gap-1 px-2.5 py-1 ${recorder.state.value ? 'invisible' : ''}`}>
          {!isGroup && <ConfidantButton uid={peer.id} />}
          <CompactIconButton
            label={lookupMessage('control_emoji')}
            pressed={panel.value === 'emojis'}
            class="size-11"
            onPress={panel.value === 'emojis' ? () => field.current?.focus() : toggle('emojis')}
          >
            <Picture name={panel.value === 'emojis' ? 'assets/im/keyboard_nor.webp' : 'assets/im/im_expression_nor.webp'} class="size-6" />
          </CompactIconButton>
          <div class="min-w-0 flex-1" onFocusIn={close}>
            <RichTextField
              value={draft.text}
              parse={parseMentions}
              label={lookupMessage('im_edit_hint')}
              hint={lookupMessage('im_edit_hint')}
              onEnter={send}
              handle={field}
              class="rounded-[22px]! text-sm!"
            />
          </div>
          <CompactIconButton label={lookupMessage('send')} disabled={!hasText} class="size-11 disabled:opacity-100" onPress={send}>
            <Picture
              name={hasText ? 'assets/input/channel_room_send_selected_blue.png' : 'assets/input/channel_room_send_selected_white.png'}
              class="size-6 rtl:-scale-x-100"
            />
          </CompactIconButton>
        </div>
        {recorder.state.value && <VoiceBar recorder={recorder} />}
      </div>
      <ToolRow tools={toolsFor(peer, panel, toggle, recorder)} />
      <InputPanel chat={chat} field={field} />
      {limit?.isLimited.value && (
        <button type="button" aria-label={lookupMessage('im_edit_hint')} class="absolute inset-0" onClick={limit.showCard} />
      )}
    </div>
  );
}
