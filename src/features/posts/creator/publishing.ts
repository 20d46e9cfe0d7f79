import { signal } from '@preact/signals';
import { postEvent } from '#core/events';
import { logError } from '#core/log';
import { mentionedPeople, mentionPlainText } from '#core/mentions';
import { goBack, openPage } from '#core/pages';
import { selectDiscoverSubTab, selectHomeTab } from '#core/pages/home';
import { errorCodeText, ServiceError, unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { openBox } from '#core/store/box';
import { lookupMessage, requestErrorText } from '#l10n';
import { localTimeZoneName } from '#platform/device';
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
}

/** What home shows while a post is on its way, and when it did not get there. */
export const postUpload = signal<{ state: 'sending' | 'failed'; draft: PostDraft } | undefined>(undefined);

const openDrafts = () => openBox<PostDraft>('UGCPostCreaterHiveDraftBoxKey');
const draftKey = () => `UGCPostCreaterHiveBoxDraftInfoKey${currentUserId.peek()}`;

/** Shows again what failed to be published before the app was closed. */
export async function restoreDraft(): Promise<void> {
  const session = sessionScope();
  const draft = (await openDrafts()).get(draftKey());
  if (draft && !postUpload.peek()) showUpload({ state: 'failed', draft }, session);
}

/** Shows how it stands to nobody but its writer. */
function showUpload(upload: typeof postUpload.value, session: Scope) {
  if (session.ended) return;
  if (!postUpload.peek()) session.own(() => (postUpload.value = undefined));
  postUpload.value = upload;
}

export async function discardDraft(key = draftKey()): Promise<void> {
  postUpload.value = undefined;
  await (await openDrafts()).remove(key);
}

/**
 * Publishes in the background. The draft is stored before anything is sent, and stays until the service has the post
 * or has refused it for good.
 */
export async function publishPost(draft: PostDraft): Promise<PostInfo | undefined> {
  if (postUpload.peek()?.state === 'sending') return undefined;
  const [session, key] = [sessionScope(), draftKey()];
  showUpload({ state: 'sending', draft }, session);
  try {
    await (await openDrafts()).set(key, draft);
    const post = await send(draft, session);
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
      showUpload({ state: 'failed', draft }, session);
      showToast(lookupMessage('ugc_send_fail_toast'));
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
    await openPage('myHome', { uid: currentUserId.peek() });
  }
}

/** The files that have gone up. With the same ones another try is the same request: a post whose answer got lost stands there once. */
const uploads = new WeakMap<PostDraft, Awaited<ReturnType<typeof uploadAttachments>>>();

async function send(draft: PostDraft, { signal }: Scope) {
  const { content, files, voice, topicId, place } = draft;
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
      timeZone: localTimeZoneName,
    },
    { once: true },
  );
  return postInfo;
}
