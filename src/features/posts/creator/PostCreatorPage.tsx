import { useComputed, useSignal } from '@preact/signals';
import { useEffect, useRef, useState } from 'preact/hooks';
import { mentionPlainText } from '#core/mentions';
import type { PageProps } from '#core/pages';
import { begunText } from '#core/store/begun';
import { ToolRow } from '#features/chat/input/ToolRow';
import { VoiceBar } from '#features/chat/input/VoiceBar';
import { createVoiceRecorder, finishRecording } from '#features/chat/input/voiceRecorder';
import { lookupMessage } from '#l10n';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { addFiles, FileTiles } from '#ui/media/FileTiles';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { Chip } from '#ui/press/chips';
import { EmojiGrid } from '#ui/write/EmojiGrid';
import { createLocator } from '#ui/write/locator';
import type { RichTextHandle } from '#ui/write/RichTextField';
import { useTypedSign } from '#ui/write/useTypedSign';
import type { VoiceClip } from '../attachments';
import { NewVoiceNote } from '../VoiceField';
import { proposeAwardPost } from './award';
import { keepFiles } from './begunPost';
import { MentionField } from './MentionField';
import { placeOf } from './place';
import { LONGEST_POST, publishPost, showWherePostsAppear } from './publishing';
import { pickTopic, TopicChips, useTopics } from './topics';

const MOST_FILES = 9;

export default function PostCreatorPage({
  parameters: { from, topicInfo, diamondCount = 0, diamondScene = 0 },
  page,
}: PageProps<'ugcPostCreater'>) {
  // Who has won something begins a post about that.
  const isAboutAward = diamondCount > 0 && diamondScene > 0;
  const [text] = useState(() => begunText(isAboutAward ? 'post about an award' : 'post'));
  const files = useSignal<readonly File[]>([]);
  const voice = useSignal<VoiceClip | undefined>(undefined);
  useEffect(() => {
    if (!isAboutAward) void keepFiles(files, voice, page.scope);
  }, []);
  const topic = useSignal(topicInfo as TopicInfo | undefined);
  const showsEmojis = useSignal(false);
  const line = useRef<HTMLDivElement>(null);
  const field = useRef<RichTextHandle>(null);
  const [place] = useState(createLocator);
  const [recorder] = useState(() =>
    createVoiceRecorder(
      page.scope,
      (clip, seconds) => {
        voice.value = { clip, seconds };
      },
      {
        shortestSeconds: 5,
        longestSeconds: 30,
        tooShortText: 'sound_recorder_record_min_toast',
        lacks: () => (voice.peek() ? 'play_wall_release_del_audio_toast' : undefined),
      },
    ),
  );
  const isEmpty = useComputed(() => !text.value.trim() && !files.value.length && !voice.value);
  const letters = mentionPlainText(text.value).length;
  const fileRules = { files, max: MOST_FILES, videos: true };
  useEffect(() => line.current?.querySelector<HTMLElement>('[role=textbox]')?.focus(), []);

  useEffect(() => {
    if (isAboutAward) void tellOfAward().catch(showRequestError);
  }, []);
  async function tellOfAward() {
    const proposal = await runWithLoading(() => proposeAwardPost(diamondCount, diamondScene));
    if (page.scope.ended || !isEmpty.peek()) return;
    text.value = proposal.content;
    files.value = proposal.files;
    topic.value ??= proposal.topic;
  }

  useTypedSign('#', text, async (typed) => {
    if (!page.isOnTop.peek()) return;
    const picked = await pickTopic(topic.peek()?.id);
    if (!picked) return;
    topic.value = picked;
    text.value = typed.slice(0, -1); // the topic stands below
  });

  let leaving = false;
  page.mayLeave = () => {
    if (leaving || isEmpty.peek()) return true;
    void askToLeave();
    return false;
  };
  async function askToLeave() {
    if (!(await showTwoButtonDialog({ message: lookupMessage('ladder_player_edit_exit_confirm'), danger: true }))) return;
    leaving = true;
    forget();
    page.close();
  }
  /** It is on its way, or wasn't wanted. */
  function forget() {
    text.value = '';
    files.value = [];
    voice.value = undefined;
  }

  async function publish() {
    if (!(await finishRecording())) return;
    if (isEmpty.value) {
      showLocalizedToast('ugc_post_creater_content_empty_toast');
      return;
    }
    if (mentionPlainText(text.value).length > LONGEST_POST) {
      showLocalizedToast('ugc_post_creater_content_too_long_toast');
      return;
    }
    if (place.state.peek() === 'locating') await place.settled();
    if (leaving) return; // a second tap, while the place was sought
    leaving = true;
    const where = place.state.peek();
    void publishPost({
      content: text.value.trim(),
      files: files.value,
      voice: voice.value,
      topicId: topic.value?.id ?? 0n,
      place: typeof where === 'string' ? undefined : placeOf(where),
    });
    forget();
    page.close(true);
    void showWherePostsAppear(from);
  }

  const hideKeyboard = () => (document.activeElement as HTMLElement | null)?.blur();
  function pickPictures() {
    showsEmojis.value = false;
    void addFiles(fileRules);
  }
  function record() {
    hideKeyboard();
    showsEmojis.value = false;
    void recorder.start();
  }
  function toggleEmojis() {
    hideKeyboard();
    showsEmojis.value = !showsEmojis.value;
  }

  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('ugc_post_creater_title')}
        actions={
          <TopBarAction onPress={publish} disabled={isEmpty.value && !recorder.state.value}>
            {lookupMessage('play_wall_release_page_post')}
          </TopBarAction>
        }
      />
      <div ref={line} class="min-h-0 flex-1 overflow-y-auto px-4 pb-4">
        <MentionField
          value={text}
          handle={field}
          isOnTop={page.isOnTop}
          hint={lookupMessage('channel_input_hit_text')}
          maxLength={LONGEST_POST}
          class="max-h-none! min-h-44!"
        />
        <p class={`mt-1 mb-4 text-end text-2xs tabular-nums ${letters > LONGEST_POST ? 'text-danger' : 'text-ink-quiet'}`}>
          {letters}/{LONGEST_POST}
        </p>
        {files.value.length > 0 && <FileTiles line {...fileRules} />}
        <Topics
          chosen={topic.value}
          onChoose={(next) => {
            topic.value = next;
          }}
        />
      </div>
      <div class="flex min-h-10 shrink-0 items-center justify-between gap-2 px-4 pb-2">
        <PlaceChip place={place} />
        {voice.value && (
          <NewVoiceNote
            voice={voice.value}
            onDelete={() => {
              voice.value = undefined;
            }}
          />
        )}
      </div>
      <div class="relative shrink-0 border-divider border-t pb-[env(safe-area-inset-bottom)]">
        <ToolRow
          tools={[
            { label: lookupMessage('game_card_add_photo'), icon: 'assets/im/im_picture_nor_black.webp', onPress: pickPictures },
            { label: lookupMessage('im_chat_list_voice'), icon: 'assets/sound_record/ic_voice_on.webp', onPress: record },
            {
              label: lookupMessage('control_emoji'),
              icon: showsEmojis.value ? 'assets/im/im_expression_select.webp' : 'assets/im/im_expression_nor.webp',
              selected: showsEmojis.value,
              onPress: toggleEmojis,
            },
          ]}
        />
        {recorder.state.value && <VoiceBar recorder={recorder} toAdd />}
        {showsEmojis.value && (
          <EmojiGrid
            class="h-55 overflow-y-auto"
            onEmoji={(emoji) => field.current?.insert(emoji, 'beside')}
            onDelete={() => field.current?.deleteBack()}
          />
        )}
      </div>
    </div>
  );
}

/** Where the person writes from: asked for with a tap, and taken back with another. */
function PlaceChip({ place: { state, locate, clear } }: { place: ReturnType<typeof createLocator> }) {
  const place = state.value;
  const isFound = typeof place !== 'string';
  return (
    <span class="flex min-h-7 min-w-0 items-center rounded-full bg-fill text-xs">
      <button type="button" class="pressable touch-target flex min-w-0 items-center gap-1 px-2.5" onClick={() => !isFound && void locate()}>
        <Picture name="assets/ugc/ico_me_region.webp" class="size-4 shrink-0" />
        <span class="truncate">
          {isFound ? place.city : lookupMessage(place === 'locating' ? 'ugc_creator_locating' : 'ugc_post_creater_location_place_holder')}
        </span>
      </button>
      {isFound && (
        <button type="button" aria-label={lookupMessage('control_remove')} class="touch-target pe-2" onClick={clear}>
          <Picture name="assets/ugc/ic_post_general_close.webp" class="size-4" />
        </button>
      )}
    </span>
  );
}

function Topics({ chosen, onChoose }: { chosen: TopicInfo | undefined; onChoose: (topic: TopicInfo | undefined) => void }) {
  const hot = useTopics();
  if (!hot.length) return null;
  const topics = chosen && !hot.some(({ id }) => id === chosen.id) ? [chosen, ...hot] : hot;
  async function search() {
    const picked = await pickTopic(chosen?.id);
    if (picked) onChoose(picked.id === chosen?.id ? undefined : picked); // a second tap takes it back
  }
  return (
    <section class="mt-5">
      <div class="mb-2 flex items-center justify-between">
        <h2 class="font-semibold text-sm">{lookupMessage('ugc_creator_hot_topic')}</h2>
        <Chip onPress={() => void search()}># {lookupMessage('search_input_tips')}</Chip>
      </div>
      <TopicChips topics={topics} chosen={chosen?.id} onChoose={onChoose} />
    </section>
  );
}
