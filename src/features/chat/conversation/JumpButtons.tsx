/*
 * Draws up to two round buttons over the messages: one to the first unread mention, in groups
 * only, and one to the newest message. The message list measures the scrolling and hands the
 * outcome in as signals, while the counts and the jumps come from the conversation.
 */
import type { ReadonlySignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { Conversation } from './conversation';

interface JumpButtonsProps {
  conversation: Conversation;
  /**
   * Passed as a signal and read here, so that scrolling redraws these buttons and not the whole
   * list.
   */
  isAtEnd: ReadonlySignal<boolean>;
  /** The newest message is more than a screen away. */
  isFar: ReadonlySignal<boolean>;
}

/** The ways to who mentions one, and to what has come since, while one reads further up. */
export function JumpButtons({ conversation, isAtEnd, isFar }: JumpButtonsProps) {
  const { unread, peer, draft } = conversation;
  // Outside groups the list is empty, and the button for mentions can't appear.
  const mentions = peer.type === PeerType.GROUP ? unread.mentions.value : [];
  // With 3 unread messages the second button says they are unread and carries a 3. With none it
  // appears only when isFar is set, offers the way to the newest message and has no badge.
  const { length } = unread.messages.value;
  // Beside the emojis little is seen of the messages.
  if (isAtEnd.value || draft.panel.value === 'emojis') return null;
  return (
    <div class="absolute end-1 bottom-4 flex flex-col gap-3">
      {mentions[0] && (
        <JumpButton
          label={lookupMessage('chat_group_remind_tips')}
          count={mentions.length}
          onPress={() => conversation.jumpTo(mentions[0]!.serverId)}
        >
          <Picture name="assets/im/ic_at.webp" class="size-5" />
        </JumpButton>
      )}
      {(length > 0 || isFar.value) && (
        <JumpButton label={lookupMessage(length ? 'im_unread' : 'im_to_newest')} count={length} onPress={conversation.jumpToLatest}>
          <Picture name="assets/my/general_arrows_unfold.webp" class="size-5" />
        </JumpButton>
      )}
    </div>
  );
}

interface JumpButtonProps {
  label: string;
  /**
   * Zero draws no badge and keeps the number out of the spoken label.
   */
  count: number;
  /**
   * The result is ignored, so a promise is fine. The conversation's jumpToLatest is handed over
   * bare and therefore has to work without its object as this.
   */
  onPress: () => unknown;
  children: ComponentChildren;
}

const JumpButton = ({ label, count, onPress, children }: JumpButtonProps) => (
  <div class="relative">
    <CompactIconButton label={count ? `${label}: ${count}` : label} class="size-11 bg-surface shadow-float" onPress={onPress}>
      {children}
    </CompactIconButton>
    {count > 0 && (
      <span class="pointer-events-none absolute -end-1 -top-1 min-w-4.5 rounded-full bg-accent px-1 text-center text-2xs text-on-accent tabular-nums leading-4.5">
        {count}
      </span>
    )}
  </div>
);
