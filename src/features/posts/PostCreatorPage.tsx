/*
 * Lets a person write a post from text, files, one voice clip and a topic, and hands it to
 * publishPost. Each part lives in its own signal, and isEmpty, derived from them, decides whether
 * posting is possible and whether leaving needs a question. The tools below the text fill the same
 * signals: the recorder sets the clip, while mentions and emojis change the text.
 */
import { useComputed, useSignal } from '@preact/signals';
import { useEffect, useMemo, useRef, useState } from 'preact/hooks';
import { mentionPlainText, mentionTag, parseMentions } from '#core/mentions';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { ToolRow } from '#features/chat/input/ToolRow';
import { VoiceBar } from '#features/chat/input/VoiceBar';
import { createVoiceRecorder } from '#features/chat/input/voiceRecorder';
import { lookupMessage } from '#l10n';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { Chip } from '#ui/chips';
import { EmojiGrid } from '#ui/EmojiGrid';
import { FileTiles } from '#ui/media/FileTiles';
import { showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import { RichTextField, type RichTextHandle } from '#ui/RichTextField';
import { ThemedTopBar, TopBarAction } from '#ui/ThemedTopBar';
import { useAtSign } from '#ui/useAtSign';
import type { VoiceClip } from './attachments';
import { pickContact } from './pickContact';
import { LONGEST_POST, publishPost } from './publishing';
import { VoiceNote } from './VoiceNote';

const MOST_FILES = 9;

export default function PostCreatorPage({ parameters, page }: PageProps<'ugcPostCreater'>) {
  const text = useSignal('');
  const field = useRef<RichTextHandle>(null);
  const files = useSignal<readonly File[]>([]);
  const voice = useSignal<VoiceClip | undefined>(undefined);
  const showsEmojis = useSignal(false);
  // The initializer makes one recorder for the life of the component; a plain call here would make
  // another on each render.
  const [recorder] = useState(() =>
    createVoiceRecorder(
      page.scope,
      (clip, seconds) => {
        // Replaces the held clip as a whole, which shows the note below the text.
        voice.value = { clip, seconds };
      },
      { shortestSeconds: 5, tooShortText: 'sound_recorder_record_min_toast' },
    ),
  );
  // NewPostButton passes just an id and a name, so despite the cast no other field of TopicInfo
  // can be relied on.
  const given = parameters.topicInfo as TopicInfo | undefined;
  const topic = useSignal<TopicInfo | undefined>(given);
  // Text of nothing but spaces counts as empty, and so does a post with just a topic chosen.
  const isEmpty = useComputed(() => !text.value.trim() && !files.value.length && !voice.value);

  let leaving = false;
  // The answer is due at once but the question takes time, so a page with content is held with
  // false while askToLeave puts the question.
  page.mayLeave = () => {
    if (leaving || isEmpty.peek()) return true;
    void askToLeave();
    return false;
  };
  async function askToLeave() {
    if (!(await showTwoButtonDialog({ message: lookupMessage('ladder_player_edit_exit_confirm'), danger: true }))) return;
    leaving = true;
    page.close();
  }

  function publish() {
    if (isEmpty.value) {
      showLocalizedToast('ugc_post_creater_content_empty_toast');
      return;
    }
    // Set before closing, so that mayLeave lets the page go without a question although its fields
    // are still filled.
    leaving = true;
    // Not awaited: the page closes while sending goes on. 0n stands for no topic.
    void publishPost({ content: text.value.trim(), files: files.value, voice: voice.value, topicId: topic.value?.id ?? 0n });
    page.close(true);
  }

  // The handle is there just after the first render, so focus waits for an effect; the empty list
  // keeps it to once.
  useEffect(() => field.current?.focus(), []);
  // Counts the plain form of the text, not the mention tags stored in it. The unit is UTF-16, so
  // "😀" counts as 2.
  const letters = mentionPlainText(text.value).length;
  useAtSign(text, (typed) => page.isOnTop.peek() && void mention(typed));
  /** Puts a person's name where the caret is, in place of the "@" that was typed for it. */
  async function mention(typed?: string) {
    const contact = await pickContact();
    // With "Hi @" typed, the text becomes "Hi " before the tag and a space go in. With nobody
    // picked, the "@" stays. From the tool button, typed is undefined and there is nothing to take
    // away.
    if (contact && typed) text.value = typed.slice(0, -1);
    field.current?.insert(contact ? `${mentionTag(contact.uid, contact.nickname)} ` : '');
  }
  function record() {
    // A post holds one clip: while there is one, a toast shows and no recording starts. The emoji
    // grid closes in either case.
    showsEmojis.value = false;
    if (voice.value) showLocalizedToast('play_wall_release_del_audio_toast');
    else void recorder.start();
  }
  function toggleEmojis() {
    // Taking focus from the field lets an on-screen keyboard go, which makes room for the grid.
    (document.activeElement as HTMLElement | null)?.blur();
    showsEmojis.value = !showsEmojis.value;
  }
  function addEmoji(emoji: string) {
    // Adds at the end of the text, not at the caret. One letter below the limit, an emoji of
    // length 2 is refused, as it would end one above.
    if (letters + emoji.length <= LONGEST_POST) text.value += emoji;
  }

  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('ugc_post_creater_title')}
        actions={
          <TopBarAction onPress={publish} disabled={isEmpty.value}>
            {lookupMessage('play_wall_release_page_post')}
          </TopBarAction>
        }
      />
      <div class="min-h-0 flex-1 overflow-y-auto px-4 pb-8">
        <RichTextField
          value={text}
          parse={parseMentions}
          label={lookupMessage('channel_input_hit_text')}
          hint={lookupMessage('channel_input_hit_text')}
          maxLength={LONGEST_POST}
          handle={field}
          class="max-h-none! min-h-36!"
        />
        <p class="mt-1 px-4 text-end text-2xs text-ink-quiet tabular-nums">
          {letters}/{LONGEST_POST}
        </p>
        {voice.value && (
          <NewVoiceNote
            voice={voice.value}
            onDelete={() => {
              // Takes the note off the page, and its cleanup then releases the object URL.
              voice.value = undefined;
            }}
          />
        )}
        <div class="mt-3">
          <FileTiles files={files} max={MOST_FILES} videos />
        </div>
        <Topics
          chosen={topic.value}
          onChoose={(next) => {
            topic.value = next;
          }}
        />
      </div>
      <div class="relative shrink-0 border-divider border-t pb-[env(safe-area-inset-bottom)]">
        <ToolRow
          tools={[
            { label: lookupMessage('im_chat_list_voice'), icon: 'assets/sound_record/ic_voice_on.webp', onPress: record },
            { label: lookupMessage('ugc_at_user_title'), icon: 'assets/im/ic_at.webp', onPress: () => void mention() },
            {
              label: lookupMessage('control_emoji'),
              icon: showsEmojis.value ? 'assets/im/im_expression_select.webp' : 'assets/im/im_expression_nor.webp',
              selected: showsEmojis.value,
              onPress: toggleEmojis,
            },
          ]}
        />
        {recorder.state.value && <VoiceBar recorder={recorder} toAdd />}
        {showsEmojis.value && <EmojiGrid class="h-55 overflow-y-auto" onEmoji={addEmoji} />}
      </div>
    </div>
  );
}

/** What was just said, to hear it before others do. */
function NewVoiceNote({ voice: { clip, seconds }, onDelete }: { voice: VoiceClip; onDelete: () => void }) {
  const address = useMemo(() => URL.createObjectURL(clip), [clip]);
  // An object URL keeps its clip in memory until it is revoked. The cleanup runs when the clip
  // changes and when the note goes, so the address must not be used beyond this component.
  useEffect(() => () => URL.revokeObjectURL(address), [address]);
  return <VoiceNote address={address} seconds={seconds} onDelete={onDelete} />;
}

function Topics({ chosen, onChoose }: { chosen: TopicInfo | undefined; onChoose: (topic: TopicInfo | undefined) => void }) {
  const topics = useSignal<readonly TopicInfo[]>([]);
  useEffect(() => {
    // Asked once, when the page opens. A failure is swallowed and leaves the list empty.
    unaryCall(Ugc.method.getTopicList, { count: 12 }, { silent: true }).then(
      (answer) => {
        topics.value = answer.topics;
      },
      () => {}, // a post needs no topic
    );
  }, []);
  // Nothing shows while loading or after a failure. A topic the page was opened with stays chosen
  // even when no chip stands for it, and is still sent with the post. Tapping the selected chip
  // passes undefined, which clears the choice.
  if (!topics.value.length) return null;
  return (
    <section class="mt-5">
      <h2 class="mb-2 font-semibold text-sm">{lookupMessage('ugc_creator_hot_topic')}</h2>
      <div class="flex flex-wrap gap-2">
        {topics.value.slice(0, 12).map((topic) => (
          <Chip key={topic.id} selected={topic.id === chosen?.id} onPress={() => onChoose(topic.id === chosen?.id ? undefined : topic)}>
            # {topic.name}
          </Chip>
        ))}
      </div>
    </section>
  );
}
