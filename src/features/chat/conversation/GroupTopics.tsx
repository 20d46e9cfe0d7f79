/*
 * Offers ready topics when a group has gone quiet, and sends the one that is tapped. Whether it is
 * quiet is worked out on each render from the newest message that isn't a system message. Becoming
 * quiet starts a load, whose answer fills a signal and brings up the card; the refresh button runs
 * the same load again. Once a fresh message stands in the conversation, a sent topic included, the
 * group is no longer quiet and the card goes.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { correctedNow } from '#core/serverClock';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { GroupTopicItem } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { sendText } from '../sending/sendText';
import type { Conversation } from './conversation';

const QUIET_FOR = 3_600_000;

/** Offers something to say in a group where nobody has written for an hour. */
export function GroupTopics({ chat }: { chat: Conversation }) {
  const topics = useSignal<readonly GroupTopicItem[]>([]);
  const isLoading = useSignal(false);
  // System messages of the group are passed over, so they don't end the quiet.
  const latest = chat.messages.value.findLast(({ kind }) => kind !== 'groupSystemMessage');
  // Waits for the messages to be loaded, as an empty list would otherwise pass for a quiet group.
  // After a message from 10:00 the card may come only later than 11:00, not at 11:00 sharp. No
  // timer is set here: the hour is noticed at the next render.
  const isQuiet = chat.isLoaded.value && (!latest || correctedNow() - latest.time > QUIET_FOR);

  async function load() {
    // A tap on refresh during a running load is dropped, so two answers can't overtake each other.
    if (isLoading.peek()) return;
    isLoading.value = true;
    try {
      const { topic } = await unaryCall(Group.method.getUserGroupTopic, { groupId: chat.peer.id }, { silent: true });
      // An answer without topics empties the list, which hides the whole card, refresh button
      // included. A failed call doesn't get here and leaves the earlier topics standing.
      topics.value = topic?.list ?? [];
    } catch (error) {
      logWarn('group_im', 'there are no topics', error);
    }
    // Reached after a failure too, because the catch doesn't throw again. If it stayed true, the
    // guard above would block later loads.
    isLoading.value = false;
  }
  useEffect(() => {
    // Runs after the first render and whenever isQuiet changes, so a group that turns quiet a
    // second time fetches topics anew.
    if (isQuiet) void load();
  }, [isQuiet]);

  if (!isQuiet || !topics.value.length) return null;
  return (
    <section class="mx-4 mb-3 shrink-0 animate-appear-late rounded-card bg-surface">
      <div class="flex flex-col gap-4 rounded-card bg-linear-to-b from-accent/10 to-accent/30 px-4 py-3">
        <h2 class="text-ink/80 text-xs">{lookupMessage('group_topic_message_title')}</h2>
        <ul class="flex flex-col gap-2">
          {topics.value.map(({ text }) => {
            const topic = formatIgnoringPound(text);
            return (
              <li key={topic}>
                <TapGuard
                  class="flex min-h-10 w-full items-center justify-between gap-3 rounded-full bg-surface px-3 font-bold text-xs"
                  onTap={() => sendText(chat, topic)}
                >
                  <span dir="auto" class="line-clamp-2">
                    {topic}
                  </span>
                  <Picture name="assets/im/im_send.webp" class="size-4 shrink-0 rtl:-scale-x-100" />
                </TapGuard>
              </li>
            );
          })}
        </ul>
        <button
          type="button"
          class="pressable touch-target flex items-center gap-1 self-center text-ink-quiet text-sm"
          onClick={() => void load()}
        >
          <Picture name="assets/common/refresh.webp" class={`size-4 ${isLoading.value ? 'animate-spin' : ''}`} />
          {lookupMessage('group_topic_message_refresh')}
        </button>
      </div>
    </section>
  );
}
