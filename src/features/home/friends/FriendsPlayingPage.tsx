/*
 * Lists the friends who are in a room, each with a row to join them and, below it, facts from
 * their first game card. The list's loading only triggers a refresh of the store; the rows are
 * computed from the store's friends, so pushes and regular updates change them too. People whom
 * one only follows and favourite rooms don't appear here.
 */
import { computed } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { openGameCard } from '#features/profile/gameCards/openGameCard';
import { PlayerFacts } from '#features/profile/gameCards/PlayerFacts';
import { lookupMessage } from '#l10n';
import { Profile } from '#proto/profile/profile_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { useFetched } from '#ui/lists/useFetched';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import { AttentionRow } from './AttentionRow';
import { placeOf } from './goThere';
import { type Attention, createWhoIsOn } from './whoIsOn';

/**
 * Reaches join through AttentionRow and is sent as channel_source, in place of the 54 that
 * sourceOf gives for a friend.
 */
const SOURCE = 44;
const invite = () => void openPage('invite_friend');

/** Friends who are in a room right now. */
export default function FriendsPlayingPage({ scope }: PageProps<'home/online_friends'>) {
  const list = useMemo(() => {
    const whoIsOn = createWhoIsOn(scope);
    // Bound to the page's whole scope. As nothing is fresh yet, this asks for nothing at once; the
    // first request comes from load.
    whoIsOn.follow(scope);
    const loaded = createPagedList<Attention>({
      keyOf: ({ id }) => id,
      async load() {
        await whoIsOn.refresh();
        // Empty on purpose: the items of this paged list are replaced below by the computed ones.
        // Waiting for refresh lets the list know when loading is over or has failed.
        return { items: [] };
      },
    });
    // It follows them on its own, also between two refreshes.
    return { ...loaded, items: computed(() => whoIsOn.friends.value.filter((one) => placeOf(one) > 0n)) };
  }, []);
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('home_friends_playing')}
        actions={
          <CompactIconButton label={lookupMessage('invite_friends')} class="size-10" onPress={invite}>
            <Picture name="assets/home/ic_32_nav_invitation.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <PullRefreshList
        list={list}
        header={<div class="h-2" />}
        class="min-h-0 flex-1"
        empty={
          <EmptyStateView
            picture="assets/default/empty_orders.webp"
            text={lookupMessage('home_friends_playing_invite')}
            action={lookupMessage('go')}
            onAction={invite}
          />
        }
      >
        {(one) => (
          <>
            <AttentionRow one={one} byName source={SOURCE} />
            <HowTheyPlay uid={one.id} />
          </>
        )}
      </PullRefreshList>
    </div>
  );
}

/** Up to three facts about how a friend plays; a tap shows their card. */
function HowTheyPlay({ uid }: { uid: bigint }) {
  const user = { case: 'uid', value: uid } as const;
  // Takes just the first card. Until there is an answer, the empty array leaves card undefined and
  // the row stands without facts; another uid asks anew.
  const [card] =
    useFetched(() => unaryCall(Profile.method.getProfile, { user, requestGameTags: true }, { silent: true }), [uid])?.gameTags ?? [];
  if (!card) return null;
  return (
    <TapGuard label={card.localizedName} class="block w-full px-4 pb-2" onTap={() => openGameCard(card, uid)}>
      <PlayerFacts card={card} most={3} onWhite />
    </TapGuard>
  );
}
