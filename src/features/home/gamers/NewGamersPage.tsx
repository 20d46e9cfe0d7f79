/*
 * Lists newcomers page by page, each with an avatar, a name, a few facts and a button to follow
 * them. The paged list asks the service for more with the token from the previous answer, and
 * Newcomer turns one entry into a row. Tapping the row opens that person's home page.
 */
import { useMemo } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { FollowButton } from '#features/contacts/FollowButton';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { PersonName } from '#features/people/PersonName';
import { chosenTags } from '#features/profile/gameCards/gameCard';
import { lookupMessage } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { RecommendFreshMan } from '#proto/friendship/recommendations_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { GameTagChip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';

const MOST_TAGS = 3;

/** Who has come lately and may like to be greeted. */
export default function NewGamersPage() {
  // Kept for the life of the page; a list made anew on each redraw would lose the people already
  // loaded.
  const list = useMemo(
    () =>
      createPagedList<RecommendFreshMan, Uint8Array>({
        // Entries without user info share the key 0n; Newcomer draws nothing for them.
        keyOf: ({ userInfo }) => userInfo?.uid ?? 0n,
        async load(loadMore) {
          const answer = await unaryCall(Friendship.method.getFreshManRecommendList, { loadMore });
          // The service marks the end with a token of zero bytes. It is turned into undefined,
          // since an empty byte array is truthy and could pass for a further page.
          return { items: answer.userList, next: answer.loadMore.length ? answer.loadMore : undefined };
        },
      }),
    [],
  );
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('recommend_fresh_man_page_title')} />
      <PullRefreshList list={list} class="min-h-0 flex-1">
        {(newcomer) => <Newcomer {...newcomer} />}
      </PullRefreshList>
    </div>
  );
}

function Newcomer({ userInfo, tags }: RecommendFreshMan) {
  if (!userInfo) return null;
  const { uid, nickname, gender, signature } = userInfo;
  // The name from the tags comes first and counts towards the limit: with four chosen tags, the
  // name and the first two of them remain.
  const facts = tags ? [tags.localizedName, ...chosenTags(tags)].slice(0, MOST_TAGS) : [];
  // Whenever `tags` is set there is at least one fact, so the signature stands in just for people
  // without tags. The follow button is a sibling of the tap area, so pressing it does not open the
  // home page as well.
  return (
    <div class="flex items-center gap-3 px-4 py-3">
      <TapGuard
        class="flex min-w-0 flex-1 items-center gap-3"
        onTap={() => void openPage('myHome', { uid, isFromPlaymate: false, name: nickname, gender })}
      >
        <OnlineAvatar uid={uid} size={52} />
        <span class="flex min-w-0 flex-1 flex-col gap-1">
          <PersonName uid={uid} name={nickname} class="font-semibold text-sm" />
          {facts.length ? (
            <span class="flex flex-wrap gap-1">
              {facts.map((fact) => (
                <GameTagChip key={fact}>{fact}</GameTagChip>
              ))}
            </span>
          ) : (
            signature && <bdi class="truncate text-ink-quiet text-xs">{signature}</bdi>
          )}
        </span>
      </TapGuard>
      <FollowButton uid={uid} source="fresh_man" />
    </div>
  );
}
