import { useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useRef, useState } from 'preact/hooks';
import { subscribeEvent } from '#core/events';
import { mentionPlainText, mentionTag, parseMentions } from '#core/mentions';
import type { OpenPage } from '#core/pages';
import { checkRelation } from '#features/contacts';
import { mayTakeBack, takeBack, waitingQuestions } from '#features/games/invitations/answering';
import type { GroupModel } from '#features/groups/group';
import { intimacyWith } from '#features/people/standing';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { showLocalizedToast } from '#ui/overlay';
import { partOnDemand } from '#ui/partOnDemand';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';
import { RichTextField, type RichTextHandle } from '#ui/write/RichTextField';
import { useTypedSign } from '#ui/write/useTypedSign';
import type { Conversation } from '../conversation/conversation';
import { MentionRequest } from '../conversation/draft';
import type { ChatLimit } from '../limits/chatLimit';
import { sendVoice } from '../sending/media';
import { sendText, sourceOf } from '../sending/sendText';
import { sendSticker } from '../stickers/stickers';
import { ConfidantButton } from './ConfidantButton';
import { pickMention } from './pickMention';
import { QuotedMessageBar } from './QuotedMessageBar';
import { showPairStickers } from './showPairStickers';
import { ToolRow } from './ToolRow';
import { wantsTeamUpTip } from './teamUpTip';
import { type Panel, toolsFor } from './tools';
import { VoiceBar } from './VoiceBar';
import { createVoiceRecorder } from './voiceRecorder';

const panelPlace = <div class="h-45" />;
const StickerPanel = partOnDemand(() => import('../stickers/StickerPanel'), panelPlace);
const ThrowPanel = partOnDemand(() => import('./ThrowPanel'), panelPlace);
const GamesPanel = partOnDemand(() => import('./GamesPanel'), panelPlace);
const GameCardPanel = partOnDemand(() => import('./GameCardPanel'), panelPlace);

const LONGEST_TEXT = 500;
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
  const [recorder] = useState(() => createVoiceRecorder(page.scope, (clip, seconds) => sendVoice(peer, clip, seconds)));
  const { panel } = draft;
  const field = useRef<RichTextHandle>(null);
  const isGroup = peer.type === PeerType.GROUP;

  useEffect(() => void (isGroup || checkRelation(peer.id, 'chat')), []);

  const closeness = isGroup ? 0 : intimacyWith(peer.id)?.badgeLevel;
  useEffect(() => {
    if (closeness) void showPairStickers(peer, page, () => (panel.value = 'emojis'));
  }, [closeness]);

  const close = () => {
    panel.value = undefined;
  };
  // "Back" closes a panel first.
  page.mayLeave = () => {
    const isOpen = panel.peek() !== undefined;
    close();
    return !isOpen && (!waitingQuestions(chat.messages.peek()).length || mayTakeBack().then(Boolean));
  };
  // Who is gone doesn't wait for an answer to whether they play.
  useState(() => page.scope.own(() => takeBack(waitingQuestions(chat.messages.peek()))));

  // So does a tap on what is above it.
  const bar = useRef<HTMLDivElement>(null);
  useSignalEffect(() => {
    if (!panel.value) return;
    const look = ({ target }: MouseEvent) => {
      if (page.isOnTop.peek() && !bar.current?.contains(target as Node)) close();
    };
    document.addEventListener('click', look);
    return () => document.removeEventListener('click', look);
  });

  useState(() =>
    subscribeEvent(
      MentionRequest,
      ({ uid, name }) => page.isOnTop.peek() && field.current?.insert(`${mentionTag(uid, name)} `),
      page.scope,
    ),
  );
  useSignalEffect(() => {
    if (draft.quoted.value) field.current?.focus();
  });
  // An "@" at the end asks whom it is meant for.
  useTypedSign('@', draft.text, (text) => {
    if (group && page.isOnTop.peek()) void mention(group, text);
  });
  async function mention(from: GroupModel, text: string) {
    const mentioned = await pickMention(from);
    if (mentioned) draft.text.value = text.slice(0, -1);
    field.current?.insert(mentioned ? `${mentionTag(mentioned.uid, mentioned.name)} ` : '');
  }
  const isTooLong = useSignal(false);
  useSignalEffect(() => {
    const wasTooLong = isTooLong.peek();
    isTooLong.value = mentionPlainText(draft.text.value).length > LONGEST_TEXT;
    if (isTooLong.peek() && !wasTooLong) showLocalizedToast('im_input_limit');
  });

  function send() {
    const text = draft.text.value;
    const sending = sendText(chat, text, { source: sourceOf(page.parameters.from_function) });
    if (!sending) return;
    draft.text.value = '';
    void sending.then((hasArrived) => hasArrived && !page.scope.ended && proposeGame(text));
  }
  function proposeGame(text: string) {
    const tool = bar.current?.querySelector('[data-panel=games]');
    if (tool && wantsTeamUpTip(chat.sessionId, text))
      showAnchoredPopup(tool, lookupMessage('im_chatting_let_team_up_tip'), { duration: TIP_MS });
  }
  const toggle = (next: Panel) => () => {
    if (panel.value === next) return close();
    (document.activeElement as HTMLElement | null)?.blur();
    panel.value = next;
  };

  const hasText = draft.text.value.trim() !== '';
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
      {panel.value === 'emojis' && (
        <StickerPanel
          peer={peer}
          onSticker={(sticker) => void sendSticker(peer, sticker)}
          onGif={(gif, height) => {
            close();
            void sendSticker(peer, gif, height);
          }}
          onEmoji={(emoji) => field.current?.insert(emoji, 'beside')}
          onDelete={draft.text.value ? () => field.current?.deleteBack() : undefined}
        />
      )}
      {panel.value === 'throws' && <ThrowPanel peer={peer} onDone={close} />}
      {panel.value === 'games' && <GamesPanel peer={peer} onDone={close} />}
      {panel.value === 'cards' && <GameCardPanel peer={peer} />}
      {limit?.isLimited.value && (
        <button type="button" aria-label={lookupMessage('im_edit_hint')} class="absolute inset-0" onClick={limit.showCard} />
      )}
    </div>
  );
}
