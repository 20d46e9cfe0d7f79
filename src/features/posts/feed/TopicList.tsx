import { useMemo } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { PullRefreshList } from '#ui/PullRefreshList';
import { createPagedList } from '#ui/pagedList';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/TapGuard';

const MOST = 50;
const grounds = ['from-link to-accent', 'from-violet to-pink', 'from-pink to-gold', 'from-accent to-link', 'from-gold to-danger'];

/** What people write about, the liveliest first. Each leads to all that was written about it. */
export function TopicList({ toTop }: { toTop: number | undefined }) {
  const list = useMemo(
    () =>
      createPagedList<TopicInfo>({
        keyOf: ({ id }) => id,
        load: async () => ({ items: (await unaryCall(Ugc.method.getTopicList, { count: MOST })).topics }),
      }),
    [],
  );
  return (
    <PullRefreshList list={list} toTop={toTop} class="size-full">
      {({ id, name, postCount }, place) => (
        <TapGuard
          class="flex w-full items-center gap-3 px-4 py-2.5 text-start active:bg-fill"
          onTap={() => openPage('ugcTopicPost', { topicId: id, topicName: name })}
        >
          <span
            aria-hidden="true"
            class={`grid size-12 shrink-0 place-items-center rounded-card-small bg-linear-to-br font-bold text-white text-xl ${grounds[place % grounds.length]}`}
          >
            #
          </span>
          <span class="min-w-0 flex-1">
            <span dir="auto" class="block truncate font-semibold text-base">
              {name}
            </span>
            {postCount > 1n && (
              <span class="text-ink-quiet text-xs">{lookupMessage('ugc_topic_detail_number_post', { number: Number(postCount) })}</span>
            )}
          </span>
          <Picture name="assets/my/ic_arrow_gray_normal_bright.webp" class="size-4 shrink-0 text-ink-faint" />
        </TapGuard>
      )}
    </PullRefreshList>
  );
}
