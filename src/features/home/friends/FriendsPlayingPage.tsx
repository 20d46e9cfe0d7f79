import { computed } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { CompactIconButton } from '#ui/CompactIconButton';
import { PullRefreshList } from '#ui/PullRefreshList';
import { createPagedList } from '#ui/pagedList';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { AttentionRow } from './AttentionRow';
import { placeOf } from './goThere';
import { type Attention, createWhoIsOn } from './whoIsOn';

const SOURCE = 44;
const invite = () => void openPage('invite_friend');

/** Friends who are in a room right now. */
export default function FriendsPlayingPage({ scope }: PageProps<'home/online_friends'>) {
  const list = useMemo(() => {
    const whoIsOn = createWhoIsOn(scope);
    whoIsOn.follow(scope);
    const loaded = createPagedList<Attention>({
      keyOf: ({ id }) => id,
      async load() {
        await whoIsOn.refresh();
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
        class="min-h-0 flex-1"
        empty={<EmptyStateView text={lookupMessage('home_friends_playing_invite')} action={lookupMessage('go')} onAction={invite} />}
      >
        {(one) => <AttentionRow one={one} byName source={SOURCE} />}
      </PullRefreshList>
    </div>
  );
}
