import { type Signal, signal } from '@preact/signals';
import { postEvent } from '#core/events';
import { logError } from '#core/log';
import { ServiceError, unaryCall } from '#core/rpc';
import { sessionScope } from '#core/session';
import { uploadAttachments } from '#features/posts/attachments';
import { requestErrorText } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { WantedPost } from '#proto/friendship/wanted_posts_pb';
import { showLocalizedToast, showToast } from '#ui/overlay';
import { ownCardsChanged } from './wall';

export const LONGEST_CARD = 90;

/** What the person writes on their team card for one game. It stays while the app runs, also when the page is closed. */
export interface OwnCard {
  readonly gameId: string;
  /** The card that is up now */
  readonly post: Signal<WantedPost | undefined>;
  /** What was typed; nothing while the text of the present card is untouched */
  readonly text: Signal<string | undefined>;
  readonly file: Signal<File | undefined>;
  readonly keepsAttachments: Signal<boolean>;
}

const cards = new Map<string, OwnCard>();

export function ownCardOf(gameId: string): OwnCard {
  if (!cards.size) sessionScope().own(() => cards.clear());
  const card = cards.get(gameId) ?? {
    gameId,
    post: signal(undefined),
    text: signal(undefined),
    file: signal(undefined),
    keepsAttachments: signal(true),
  };
  cards.set(gameId, card);
  return card;
}

export async function loadOwnCard(card: OwnCard): Promise<void> {
  const request = { queryTags: { id: card.gameId }, count: 1 };
  card.post.value = (await unaryCall(Friendship.method.getPlaymateWantedList, request, { silent: true })).my;
}

export const cardText = ({ text, post }: OwnCard): string => text.value ?? post.value?.content ?? '';

/** Puts the card up, in place of the present one. Tells how it went, since its page has closed. */
export async function publishCard(card: OwnCard): Promise<void> {
  const { gameId, post, text, file, keepsAttachments } = card;
  const kept = keepsAttachments.peek() ? (post.peek()?.attachments ?? []) : [];
  try {
    const attachments = file.peek() ? (await uploadAttachments([file.peek()!])).attachments : kept;
    const value = { connectionId: gameId, content: cardText(card).trim(), attachments, postId: post.peek()?.postId ?? 0n };
    const { my } = await unaryCall(Friendship.method.operatePlaymateWanted, { operation: { case: 'postPlaymateWanted', value } });
    post.value = my;
    text.value = undefined;
    file.value = undefined;
    keepsAttachments.value = true;
    showLocalizedToast('play_wall_release_success');
    postEvent(ownCardsChanged, undefined);
  } catch (error) {
    logError('team_wall', 'the card is not up', error);
    if (error instanceof ServiceError) showToast(requestErrorText(error));
    else showLocalizedToast('ugc_send_fail_toast');
  }
}

export async function recallCard(gameId: string): Promise<void> {
  const operation = { case: 'delPlaymateWanted', value: { connectionId: gameId } } as const;
  await unaryCall(Friendship.method.operatePlaymateWanted, { operation });
  ownCardOf(gameId).post.value = undefined;
  postEvent(ownCardsChanged, undefined);
}
