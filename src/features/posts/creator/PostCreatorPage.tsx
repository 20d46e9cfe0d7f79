/*
 * Lays out the page on which a post is written. What is written lives in the signals of the form
 * from `createPostForm`: the field, the tiles and the chips change them, and the form's `publish`
 * reads them. The page adds only what belongs to the screen: the emoji grid, the focus, and the
 * `#` that opens the topic picker. After the first render it calls `form.begin()`, which fills the
 * form with what was kept or proposed.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useRef, useState } from 'preact/hooks';
import { mentionPlainText } from '#core/mentions';
import type { PageProps } from '#core/pages';
import { ToolRow } from '#features/chat/input/ToolRow';
import { VoiceBar } from '#features/chat/input/VoiceBar';
import { lookupMessage } from '#l10n';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { addFiles, FileTiles } from '#ui/media/FileTiles';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { Chip } from '#ui/press/chips';
import { EmojiGrid } from '#ui/write/EmojiGrid';
import type { RichTextHandle } from '#ui/write/RichTextField';
import { useTypedSign } from '#ui/write/useTypedSign';
import { NewVoiceNote } from '../VoiceField';
import { MentionField } from './MentionField';
import { PlaceChip } from './PlaceChip';
import { createPostForm } from './postForm';
import { LONGEST_POST } from './publishing';
import { pickTopic, TopicChips, useTopics } from './topics';

const MOST_FILES = 9;

export default function PostCreatorPage({ parameters, page }: PageProps<'ugcPostCreater'>) {
  // One form for the life of the page. Creating it also sets `page.mayLeave` and makes a recorder,
  // so it must not happen again with each render.
  const [form] = useState(() => createPostForm(parameters, page));
  const { text, files, voice, topic, recorder } = form;
  const showsEmojis = useSignal(false);
  const line = useRef<HTMLDivElement>(null);
  const field = useRef<RichTextHandle>(null);
  // Measured on the plain text of the mentions, just as `publish` measures it, so the number shown
  // and the check there agree.
  const letters = mentionPlainText(text.value).length;
  // Picker and tiles get the same object, and so the same limit.
  const fileRules = { files, max: MOST_FILES, videos: true };
  // An effect, because the text box must be in the document before it can take the focus.
  useEffect(() => {
    form.begin();
    line.current?.querySelector<HTMLElement>('[role=textbox]')?.focus();
  }, []);

  // If nobody picks a topic, the typed `#` stays in the text as an ordinary character. If one is
  // picked, it replaces the topic chosen before.
  useTypedSign('#', text, async () => {
    // While something lies over the page, a `#` must not open a second picker.
    if (!page.isOnTop.peek()) return;
    const picked = await pickTopic(topic.peek()?.id);
    if (!picked) return;
    topic.value = picked;
    field.current?.deleteBack(); // the topic stands below
  });

  const hideKeyboard = () => (document.activeElement as HTMLElement | null)?.blur();
  function pickPictures() {
    showsEmojis.value = false;
    void addFiles(fileRules);
  }
  // Keyboard and emoji grid both make way before the recorder starts, as the voice bar appears in
  // the same place at the bottom.
  function record() {
    hideKeyboard();
    showsEmojis.value = false;
    void recorder.start();
  }
  // The keyboard goes in both directions: closing the grid does not bring the focus back to the
  // field.
  function toggleEmojis() {
    hideKeyboard();
    showsEmojis.value = !showsEmojis.value;
  }

  // The publish button also works on an empty form while the recorder has a state, because
  // `publish` finishes the recording before it looks whether there is anything to send.
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('ugc_post_creater_title')}
        actions={
          <TopBarAction onPress={form.publish} disabled={form.isEmpty.value && !recorder.state.value}>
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
            // Undefined arrives here when the chosen topic is taken back.
            topic.value = next;
          }}
        />
      </div>
      <div class="flex min-h-10 shrink-0 items-center justify-between gap-2 px-4 pb-2">
        <PlaceChip place={form.place} />
        {voice.value && (
          <NewVoiceNote
            voice={voice.value}
            onDelete={() => {
              // Besides hiding the note, this makes room for another recording: the form's `lacks`
              // looks at the same signal and gives a reason as long as a clip is there.
              voice.value = undefined;
            }}
          />
        )}
      </div>
      <div class="relative shrink-0 border-divider border-t pb-[env(safe-area-inset-bottom)]">
        <ToolRow
          tools={[
            { label: lookupMessage('game_card_add_photo'), icon: 'assets/im/im_picture_nor_black.webp', onPress: pickPictures },
            { label: lookupMessage('voice_message'), icon: 'assets/sound_record/ic_voice_on.webp', onPress: record },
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

/**
 * Offers the hot topics and a search for others. It holds no choice of its own: `chosen` comes
 * from the form, and each change goes back through `onChoose`.
 */
function Topics({ chosen, onChoose }: { chosen: TopicInfo | undefined; onChoose: (topic: TopicInfo | undefined) => void }) {
  const hot = useTopics();
  // Without hot topics the whole section is left out, including the search and a topic chosen
  // already.
  if (!hot.length) return null;
  // A topic from the search or from the page's parameters may not be a hot one, and would then
  // have no chip. With hot topics 1 and 2, a chosen 9 gives 9, 1, 2, while a chosen 2 leaves the
  // list as it is.
  const topics = chosen && !hot.some(({ id }) => id === chosen.id) ? [chosen, ...hot] : hot;
  // Closing the picker without a choice leaves the topic as it was.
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
