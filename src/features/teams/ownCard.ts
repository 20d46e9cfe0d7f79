import { batch, type Signal, signal } from '@preact/signals';
import { postEvent } from '#core/events';
import { logError } from '#core/log';
import { runWhenOnline, ServiceError, unaryCall } from '#core/rpc';
import { sessionScope } from '#core/session';
import { uploadAttachments, type VoiceClip } from '#features/posts/attachments';
import { requestErrorText } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { WantedPost } from '#proto/friendship/wanted_posts_pb';
import type { Attachment } from '#proto/ugc/attachment_pb';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { showLocalizedToast, showToast } from '#ui/overlay';
import { ownCardsChanged } from './wall';

export const LONGEST_CARD = 90;

type Part = 'media' | 'voice';

/** What the person writes on their team card for one game. It stays while the app runs, also when the page is closed. */
export interface OwnCard {
  readonly gameId: string;
  /** The card that is up now */
  readonly post: Signal<WantedPost | undefined>;
  /** What was typed; nothing while the text of the present card is untouched */
  readonly text: Signal<string | undefined>;
  /** A picture or a film */
  readonly file: Signal<File | undefined>;
  readonly voice: Signal<VoiceClip | undefined>;
  readonly topic: Signal<TopicInfo | undefined>;
  /** What of the present card was taken away */
  readonly removed: Signal<readonly Part[]>;
  /** How much has left, from 0 to 1, while the card is on its way */
  readonly progress: Signal<number | undefined>;
}

const cards = new Map<string, OwnCard>();

export function ownCardOf(gameId: string): OwnCard {
  if (!cards.size) sessionScope().own(() => cards.clear());
  const card = cards.get(gameId) ?? {
    gameId,
    post: signal(undefined),
    text: signal(undefined),
    file: signal(undefined),
    voice: signal(undefined),
    topic: signal(undefined),
    removed: signal([]),
    progress: signal(undefined),
  };
  cards.set(gameId, card);
  return card;
}

/** What was written before a game was chosen belongs to the card for that game, unless one was begun there. */
export function chooseGame(gameId: string): void {
  const [begun, card] = [ownCardOf(''), ownCardOf(gameId)];
  if (card.text.peek() !== undefined || card.file.peek() || card.voice.peek()) return;
  batch(() => {
    for (const part of ['text', 'file', 'voice', 'topic'] as const) {
      card[part].value = begun[part].peek() as never;
      begun[part].value = undefined;
    }
  });
}

const partOf = ({ content }: Attachment): Part => (content.case === 'audio' ? 'voice' : 'media');

/** What of the present card stays: one picture or film, and one voice. What is new takes the place of what was there. */
export const keptAttachments = ({ post, removed, file, voice }: OwnCard): Attachment[] =>
  (post.value?.attachments ?? []).filter((attachment) => {
    const part = partOf(attachment);
    return !removed.value.includes(part) && !(part === 'voice' ? voice.value : file.value);
  });

export async function loadOwnCard(card: OwnCard): Promise<void> {
  const request = { queryTags: { id: card.gameId }, count: 1 };
  card.post.value = (await unaryCall(Friendship.method.getPlaymateWantedList, request, { silent: true })).my;
}

export const cardText = ({ text, post }: OwnCard): string => text.value ?? post.value?.content ?? '';

/** Puts the card up, in place of the present one. What is written while it is on its way is for the next one. */
export async function publishCard(card: OwnCard): Promise<void> {
  const { post, text, file, voice, topic, removed } = card;
  const sent = { text: text.peek(), file: file.peek(), voice: voice.peek(), removed: removed.peek() };
  const topicId = (topic.peek() ?? post.peek()?.topicInfo)?.id ?? 0n;
  const isUp = await putUp(card, { content: cardText(card), attachments: keptAttachments(card), topicId }, sent);
  if (!isUp) return;
  batch(() => {
    if (text.peek() === sent.text) text.value = undefined;
    if (file.peek() === sent.file) file.value = undefined;
    if (voice.peek() === sent.voice) voice.value = undefined;
    if (removed.peek() === sent.removed) removed.value = [];
  });
}

type Shown = Pick<WantedPost, 'content' | 'attachments'> & { topicId: bigint };
interface Added {
  file?: File | undefined;
  voice?: VoiceClip | undefined;
}

/** Tells how it went, since the page on which it was asked for has closed. */
async function putUp({ gameId, post, progress }: OwnCard, { content, attachments, topicId }: Shown, { file, voice }: Added = {}) {
  if (progress.peek() !== undefined) return false;
  const session = sessionScope();
  progress.value = 0;
  try {
    const onProgress = (part: number) => {
      progress.value = part;
    };
    const upload = () => uploadAttachments(file ? [file] : [], voice, onProgress);
    const added = file || voice ? (await runWhenOnline(upload, session)).attachments : [];
    session.signal.throwIfAborted(); // whoever has signed in meanwhile hasn't written it
    const value = {
      connectionId: gameId,
      content: content.trim(),
      attachments: [...attachments, ...added],
      topicId,
      postId: post.peek()?.postId ?? 0n,
    };
    // It takes the place of the one before, so that it may well arrive twice.
    const operation = { case: 'postPlaymateWanted', value } as const;
    const { signal } = session;
    const { my } = await runWhenOnline(() => unaryCall(Friendship.method.operatePlaymateWanted, { operation }, { signal }), session);
    post.value = my;
    showLocalizedToast('play_wall_release_success');
    postEvent(ownCardsChanged, undefined);
    return true;
  } catch (error) {
    logError('team_wall', 'the card is not up', error);
    if (session.ended) return false;
    if (error instanceof ServiceError) showToast(requestErrorText(error));
    else showLocalizedToast('game_orc_upload_error');
    return false;
  } finally {
    progress.value = undefined;
  }
}

/** Puts the same card up again, so that it stands among the latest. What is being written for the next one stays as it is. */
export async function renewCard(post: WantedPost): Promise<void> {
  const card = ownCardOf(post.collectionId);
  card.post.value = post;
  const { content, attachments, topicInfo } = post;
  await putUp(card, { content, attachments, topicId: topicInfo?.id ?? 0n });
}

export async function recallCard(gameId: string): Promise<void> {
  const operation = { case: 'delPlaymateWanted', value: { connectionId: gameId } } as const;
  await unaryCall(Friendship.method.operatePlaymateWanted, { operation });
  ownCardOf(gameId).post.value = undefined;
  postEvent(ownCardsChanged, undefined);
}
