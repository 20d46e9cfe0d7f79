/*
 * Holds a post while it is written and decides how it ends. `begin` fills the signals, the page
 * changes them, and then either `publish` or `askToLeave` finishes. Both set `isLeaving`, empty
 * the form and close the page, in that order, so that `mayLeave` does not ask once the decision
 * has been made. Work that waits for something checks afterwards whether the page or the form has
 * moved on.
 */
import { computed, signal } from '@preact/signals';
import { mentionPlainText } from '#core/mentions';
import type { OpenPage, PageParameters } from '#core/pages';
import { begunText } from '#core/store/begun';
import { createVoiceRecorder, finishRecording } from '#features/chat/input/voiceRecorder';
import { lookupMessage } from '#l10n';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { createLocator } from '#ui/write/locator';
import type { VoiceClip } from '../attachments';
import { proposeAwardPost } from './award';
import { keepFiles } from './begunPost';
import { placeOf } from './place';
import { LONGEST_POST, publishPost, showWherePostsAppear } from './publishing';

/** A post while it is written. It stays on the device until it is on its way, or isn't wanted. */
export function createPostForm({ from, topicInfo, diamondCount = 0, diamondScene = 0 }: PageParameters<'ugcPostCreater'>, page: OpenPage) {
  // Who has won something begins a post about that.
  const isAboutAward = diamondCount > 0 && diamondScene > 0;
  // Two keys, so that a post about an award does not mix with an ordinary one that was begun
  // earlier.
  const text = begunText(isAboutAward ? 'post about an award' : 'post');
  const files = signal<readonly File[]>([]);
  const voice = signal<VoiceClip | undefined>(undefined);
  const topic = signal(topicInfo as TopicInfo | undefined);
  const place = createLocator();
  // Spaces alone count as empty, and a topic or a place does not make a post by itself.
  const isEmpty = computed(() => !text.value.trim() && !files.value.length && !voice.value);
  const recorder = createVoiceRecorder(
    page.scope,
    (clip, seconds) => {
      voice.value = { clip, seconds };
    },
    {
      shortestSeconds: 5,
      longestSeconds: 30,
      tooShortText: 'sound_recorder_record_min_toast',
      // A post has one voice clip at most; the present one has to be removed before another is
      // recorded.
      lacks: () => (voice.peek() ? 'play_wall_release_del_audio_toast' : undefined),
    },
  );

  async function tellOfAward() {
    const proposal = await runWithLoading(() => proposeAwardPost(diamondCount, diamondScene));
    // The proposal took time to load. If the page has closed or something stands in the form by
    // now, it is dropped and overwrites nothing.
    if (page.scope.ended || !isEmpty.peek()) return;
    text.value = proposal.content;
    files.value = proposal.files;
    // A topic that came with the page, or was picked meanwhile, goes before the proposed one.
    topic.value ??= proposal.topic;
  }

  /** It is on its way, or wasn't wanted. */
  function forget() {
    // In an ordinary post, emptying files and voice also makes the effect in `keepFiles` remove
    // the stored entry. That effect ends with the page's scope, so this has to come before
    // closing.
    text.value = '';
    files.value = [];
    voice.value = undefined;
  }

  let isLeaving = false;
  // The answer is needed at once, but the dialog takes time. So leaving is refused first, and
  // `askToLeave` closes the page itself after a yes.
  page.mayLeave = () => {
    if (isLeaving || isEmpty.peek()) return true;
    void askToLeave();
    return false;
  };
  async function askToLeave() {
    if (!(await showTwoButtonDialog({ message: lookupMessage('ladder_player_edit_exit_confirm'), danger: true }))) return;
    isLeaving = true;
    forget();
    page.close();
  }

  async function publish() {
    // Comes before the check for an empty form, so that a clip still being recorded counts as
    // content.
    if (!(await finishRecording())) return;
    if (isEmpty.peek()) return showLocalizedToast('ugc_post_creater_content_empty_toast');
    if (mentionPlainText(text.peek()).length > LONGEST_POST) return showLocalizedToast('ugc_post_creater_content_too_long_toast');
    // A search for the place that is under way is awaited, so that its result can go along.
    if (place.state.peek() === 'locating') await place.settled();
    if (isLeaving) return; // a second tap, while the place was sought
    // Nothing is awaited between the check above and this line, so only one of several waiting
    // taps gets past.
    isLeaving = true;
    const where = place.state.peek();
    // Not awaited: the page closes while the upload goes on. The draft keeps its files although
    // the form is emptied next, because `forget` sets a new array and leaves this one untouched.
    // No topic is sent as 0, and a place that is still a string is left out.
    void publishPost({
      content: text.peek().trim(),
      files: files.peek(),
      voice: voice.peek(),
      topicId: topic.peek()?.id ?? 0n,
      place: typeof where === 'string' ? undefined : placeOf(where),
    });
    forget();
    page.close(true);
    void showWherePostsAppear(from);
  }

  return {
    text,
    files,
    voice,
    topic,
    place,
    recorder,
    isEmpty,
    publish,
    /** Brings what was begun before, or what there is to tell of an award. */
    begin(): void {
      // A post about an award never reaches `keepFiles`, so its pictures do not replace those kept
      // for an ordinary post.
      if (isAboutAward) tellOfAward().catch(showRequestError);
      else void keepFiles(files, voice, page.scope);
    },
  };
}
