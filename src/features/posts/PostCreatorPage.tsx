import { useComputed, useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { Chip } from '#ui/chips';
import { FileTiles } from '#ui/media/FileTiles';
import { showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import { TextField } from '#ui/TextField';
import { ThemedTopBar, TopBarAction } from '#ui/ThemedTopBar';
import { LONGEST_POST, publishPost } from './publishing';

const MOST_FILES = 9;

export default function PostCreatorPage({ parameters, page }: PageProps<'ugcPostCreater'>) {
  const text = useSignal('');
  const files = useSignal<readonly File[]>([]);
  const given = parameters.topicInfo as TopicInfo | undefined;
  const topic = useSignal<TopicInfo | undefined>(given);
  const isEmpty = useComputed(() => !text.value.trim() && !files.value.length);

  let leaving = false;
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
    leaving = true;
    void publishPost({ content: text.value.trim(), files: files.value, topicId: topic.value?.id ?? 0n });
    page.close(true);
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
        <TextField
          value={text}
          label={lookupMessage('channel_input_hit_text')}
          hint={lookupMessage('channel_input_hit_text')}
          lines={12}
          maxLength={LONGEST_POST}
          counter
          autoFocus
        />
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
    </div>
  );
}

function Topics({ chosen, onChoose }: { chosen: TopicInfo | undefined; onChoose: (topic: TopicInfo | undefined) => void }) {
  const topics = useSignal<readonly TopicInfo[]>([]);
  useEffect(() => {
    unaryCall(Ugc.method.getTopicList, { count: 12 }, { silent: true }).then(
      (answer) => {
        topics.value = answer.topics;
      },
      () => {}, // a post needs no topic
    );
  }, []);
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
