import { effect, signal } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { logInfo } from '#core/log';
import { currentPageName, pushRouteLink } from '#core/pages';
import { type Scope, setScopedTimeout } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { isReading } from '#features/chat';
import { type ChatMessage, isMine } from '#features/chat/store/message';
import { messagesChanged } from '#features/chat/store/messageStore';
import { keepInviters, wantsInvitationFrom } from '#features/notices/inviters';
import { wantsBanner } from '#features/notices/wanted';
import { currentRoomId } from '#features/room';
import { enterInvited } from '#features/room/enterInvited';
import { lookupMessage } from '#l10n';
import { isForeground } from '#platform/foreground';
import { type GameInviteMessage, GameInviteMessageSource as Source } from '#proto/messenger/invitations_pb';
import { showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';

export const SHOWN_MS = 10_000;
/** What is older came while the person was away. */
const FRESH_MS = 15_000;
const hintMark = createNewMark(() => `GameInviteHasShowToast:${currentUserId.value}`);

/** From where invitations come that show over whatever somebody does in the app */
const popping: readonly Source[] = [
  Source.SOURCE_FROM_CHANNEL_RECENT,
  Source.SOURCE_FROM_CHANNEL_FRIEND,
  Source.SOURCE_FROM_IM_V2,
  Source.SOURCE_FROM_GAME_CARD,
];
export const popsUp = (source: Source): boolean => popping.includes(source);
const fromChats: readonly Source[] = [Source.SOURCE_FROM_IM_V2, Source.SOURCE_FROM_GAME_CARD];

export interface Invitation {
  message: ChatMessage;
  value: GameInviteMessage;
}

/** The invitation that is shown over all pages. */
export const invitation = signal<Invitation | undefined>(undefined);
let stopCountdown = () => {};

/** Takes the invitation away. Once in the life of an account it tells where to turn such invitations off. */
export function dismissInvitation({ withHint = false } = {}): void {
  stopCountdown();
  if (!invitation.peek()) return;
  invitation.value = undefined;
  if (!withHint || !hintMark.isDue()) return;
  showLocalizedToast('channel_game_invite_global_dialog_close_toast');
  hintMark.clear();
}

function present(message: ChatMessage, value: GameInviteMessage, scope: Scope) {
  if (!isForeground.peek() || !wantsBanner('gameInvitations') || !wantsInvitationFrom(message.sender.id) || isReading(message.sender))
    return;
  dismissInvitation();
  invitation.value = { message, value };
  stopCountdown = setScopedTimeout(scope, () => dismissInvitation({ withHint: true }), SHOWN_MS);
}

/** Shows invitations as they come in, until the scope ends. */
export function watchInvitations(scope: Scope): void {
  keepInviters(scope);
  const shown = new Set<bigint>();
  subscribeEvent(
    messagesChanged,
    ({ saved = [] }) => {
      for (const message of saved) {
        const { content } = message.payload;
        if (content.case !== 'gameInviteMessage' || isMine(message) || shown.has(message.serverId)) continue;
        const isFresh = correctedNow() - message.time < FRESH_MS;
        if (!isFresh || !popsUp(content.value.source)) continue;
        shown.add(message.serverId);
        logInfo('GameInvite', `invite by push : source:${content.value.source}`);
        present(message, content.value, scope);
      }
    },
    scope,
  );
  // Whoever goes elsewhere, or enters that room by another way, has seen it.
  let page = currentPageName.peek();
  scope.own(
    effect(() => {
      const isInside = currentRoomId.value !== 0n && currentRoomId.value === invitation.peek()?.value.channelId;
      if (currentPageName.value !== page || isInside) dismissInvitation();
      page = currentPageName.value;
    }),
  );
  scope.own(() => dismissInvitation());
}

/** The call has run out: others are looking for somebody to play with, too. */
export async function offerRandomMatch(): Promise<void> {
  const message = lookupMessage('invite_invalid_dialog_content_text');
  const confirmLabel = lookupMessage('invite_invalid_dialog_button_text');
  if (await showTwoButtonDialog({ message, confirmLabel, single: true })) await pushRouteLink('home/home_game_clear');
}

/** How people came, for the statistics: called from a room, or from a conversation */
const ways = { banner: [17, 18], card: [34, 36] } as const;

/** Brings the person into the room that they are invited to: out of another one only when they agree. */
export async function acceptInvitation({ message, value }: Invitation, from: keyof typeof ways = 'banner'): Promise<void> {
  dismissInvitation({ withHint: true });
  const { channelId, source } = value;
  const channel_source = ways[from][fromChats.includes(source) ? 1 : 0];
  await enterInvited(channelId, { channel_source, invite_uid: message.sender.id });
}
