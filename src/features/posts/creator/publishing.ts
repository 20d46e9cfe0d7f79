import { signal } from '@preact/signals';
import { postEvent } from '#core/events';
import { logError } from '#core/log';
import { mentionedPeople, mentionPlainText } from '#core/mentions';
import { goBack, openPage } from '#core/pages';
import { selectDiscoverSubTab, selectHomeTab } from '#core/pages/home';
import { errorCodeText, isAnswerLost, runWhenOnline, ServiceError, StatusCode, unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { openBox } from '#core/store/box';
import { lookupMessage, requestErrorText } from '#l10n';
import { localTimeZoneName } from '#platform/device';
import type { PostLabel } from '#proto/ugc/enums_pb';
import type { PostInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { showToast } from '#ui/overlay';
import { uploadAttachments, type VoiceClip } from '../attachments';
import { postCreated } from '../post';
import type { Place } from './place';

export const LONGEST_POST = 500;
const INVALID_ARGUMENT = 3;

export interface PostDraft {
  readonly content: string;
  /** Pictures, or one video */
  readonly files: readonly File[];
  readonly voice?: VoiceClip | undefined;
  readonly topicId: bigint;
  readonly place?: Place | undefined;
  readonly label?: PostLabel;
}

export interface PostUpload {
  /** "kept" since the app was last open: it had failed by then. */
  readonly state: 'sending' | 'failed' | 'kept';
  readonly draft: PostDraft;
  /** Where the device keeps it */
  readonly key: string;
}
/** What home shows of posts that are on their way, and of those that did not get there. */
export const postUploads = signal<readonly PostUpload[]>([]);

const openDrafts = () => openBox<PostDraft>('UGCPostCreaterHiveDraftBoxKey');
const draftKey = () => `UGCPostCreaterHiveBoxDraftInfoKey${currentUserId.peek()}`;

/** Shows again what failed to be published before the app was closed. */
export async function restoreDrafts(): Promise<void> {
  const session = sessionScope();
  const mine = draftKey();
  for (const [key, draft] of (await openDrafts()).entries) {
    const isMine = key === mine || key.startsWith(`${mine}_`);
    if (isMine && !postUploads.peek().some((upload) => upload.key === key)) showUpload({ state: 'kept', draft, key }, session);
  }
}

/** Shows how it stands to nobody but its writer. */
function showUpload(upload: PostUpload, session: Scope) {
  if (session.ended) return;
  const known = postUploads.peek();
  if (!known.length)
    session.own(() => {
      postUploads.value = [];
    });
  const isKnown = known.some(({ key }) => key === upload.key);
  postUploads.value = isKnown ? known.map((other) => (other.key === upload.key ? upload : other)) : [...known, upload];
}

export async function discardDraft(key: string): Promise<void> {
  postUploads.value = postUploads.peek().filter((upload) => upload.key !== key);
  await (await openDrafts()).remove(key);
}

/**
 * Publishes in the background, once there is a network. The draft is stored before anything is sent, and stays until the
 * service has the post or has refused it for good.
 */
export async function publishPost(draft: PostDraft): Promise<PostInfo | undefined> {
  const before = postUploads.peek().find((upload) => upload.draft === draft);
  if (before?.state === 'sending') return undefined;
  const [session, key] = [sessionScope(), before?.key ?? `${draftKey()}_${Date.now()}_${postUploads.peek().length}`];
  showUpload({ state: 'sending', draft, key }, session);
  try {
    await (await openDrafts()).set(key, draft);
    const post = await runWhenOnline(sendingOnce(draft, session), session);
    await discardDraft(key);
    if (post) postEvent(postCreated, post);
    showToast(lookupMessage('check_content_healthy_published_toast'));
    return post;
  } catch (error) {
    logError('post', 'publishing failed', error);
    if (session.ended) return undefined; // its writer finds it when they are back
    // Files that nobody asked for go after a day: the next try sends them anew.
    const isFileMissing = error instanceof ServiceError && errorCodeText(error) === 'FILE_MISSING' && uploads.delete(draft);
    const refused =
      !isFileMissing && error instanceof ServiceError && (error.reason === 'PERMISSION_DENIED' || error.code === INVALID_ARGUMENT);
    if (refused) {
      await discardDraft(key);
      showToast(requestErrorText(error));
    } else {
      showUpload({ state: 'failed', draft, key }, session);
      const isUnfit = error instanceof ServiceError && error.code === StatusCode.refusedByApp; // no network helps
      showToast(isUnfit ? requestErrorText(error) : lookupMessage('ugc_send_fail_toast'));
    }
    return undefined;
  }
}

/** Places from which one comes back to the list of posts */
const discoverSources = ['mainMeTab', 'home_create', 'topicDetail'];

/** Leads to the list in which the new post will stand. */
export async function showWherePostsAppear(from = ''): Promise<void> {
  await goBack(0);
  if (from.startsWith('mainDiscoverTab') || discoverSources.includes(from)) {
    selectHomeTab('discover');
    selectDiscoverSubTab('follow');
  } else {
    selectHomeTab('me');
    await openPage('myHome', { uid: currentUserId.peek(), from: 'ugcPostCreater' });
  }
}

/** The files that have gone up. With the same ones another try is the same request: a post whose answer got lost stands there once. */
const uploads = new WeakMap<PostDraft, Awaited<ReturnType<typeof uploadAttachments>>>();

/** The service knows a request again for ten minutes: after a longer silence the writer decides whether the post goes out once more. */
const KNOWN_MS = 9 * 60_000;

function sendingOnce(draft: PostDraft, session: Scope) {
  let lostAt: number | undefined;
  return async () => {
    if (lostAt && Date.now() - lostAt > KNOWN_MS) throw new ServiceError(StatusCode.unavailable);
    try {
      return await send(draft, session);
    } catch (error) {
      if (uploads.has(draft) && error instanceof ServiceError && isAnswerLost(error)) lostAt ??= Date.now();
      throw error;
    }
  };
}

async function send(draft: PostDraft, { signal }: Scope) {
  const { content, files, voice, topicId, place, label } = draft;
  const uploaded = uploads.get(draft) ?? (await uploadAttachments(files, voice));
  uploads.set(draft, uploaded);
  signal.throwIfAborted(); // whoever has signed in meanwhile hasn't written it
  const { attachments, postId } = uploaded;
  const { postInfo } = await unaryCall(
    Ugc.method.createPost,
    {
      content,
      displayContent: mentionPlainText(content),
      atUids: mentionedPeople(content),
      placemark: place ? [place] : [],
      attachments,
      topic: topicId ? { case: 'topicId', value: topicId } : { case: undefined },
      postId,
      postLabel: label,
      timeZone: localTimeZoneName(),
    },
    { once: true, signal },
  );
  return postInfo;
}
