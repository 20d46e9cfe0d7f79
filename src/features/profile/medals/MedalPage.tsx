/*
 * Shows a person's medals under three tabs, below a header with their picture, name and total. The
 * open tab lives in a signal, and its type is also the key of Medals, so a change of tab mounts a
 * new Medals that asks for that type. The answer goes down to MedalList, which draws cards by kind
 * for achievements and a grid of cells otherwise. Only the answer for the first tab sends its
 * count back up to the header.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { track } from '#core/tracking/track';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { type GetUserMedalsV2Resp, MedalType } from '#proto/profile/medals_pb';
import { Profile } from '#proto/profile/profile_pb';
import { Fetched } from '#ui/lists/Fetched';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { KindCard } from './KindCard';
import { MedalCell } from './MedalCell';

/**
 * The page opens on the first entry, so its order matters beyond the look of the bar. The bar is a
 * grid of three columns, which has to change along with the number of entries. The name goes to
 * tracking only; the reader sees the label.
 */
const tabs: readonly { type: MedalType; label: PlainMessageKey; name: string }[] = [
  { type: MedalType.MT_UNKNOWN, label: 'medal_page_tab_name_all', name: 'all' },
  { type: MedalType.MT_ACHIEVEMENT, label: 'medal_page_tab_name_achievement', name: 'achievement' },
  { type: MedalType.MT_ACTIVITY, label: 'medal_page_tab_name_event', name: 'event' },
];

/** The medals of a person: for what they have done, and from events. */
export default function MedalPage({ parameters: { uid = currentUserId.peek(), name = '', from = '' }, page }: PageProps<'personal_medal'>) {
  // The header tells 0 until the request for all types has answered. It is kept here and not in
  // Medals, which is thrown away at each change of tab.
  const count = useSignal(0n);
  // Holds the entry of tabs itself, so that the selected tab can be found by identity.
  const open = useSignal(tabs[0]!);
  // The empty list of dependencies makes this one event for each mount of the page, not one for
  // each tab or render. The user is peeked at, as a later change should not count as another
  // visit.
  useEffect(() => track('show_medal_homepage', { type: uid === currentUserId.peek() ? 'master' : 'guest', from }), []);
  return (
    <div class="in-room relative flex size-full flex-col overflow-y-auto bg-night text-white">
      <Picture
        name="assets/home/personal_medal_top_bg.png"
        fit="cover"
        class="absolute inset-x-0 top-0 h-100 w-full [mask-image:linear-gradient(black_60%,transparent)]"
      />
      <header class="relative flex h-11 shrink-0 items-center px-3 pt-[env(safe-area-inset-top)] box-content">
        <CompactIconButton label={lookupMessage('control_back')} onPress={() => page.close()}>
          <Picture name="assets/my/ico_nav_back_w.webp" class="size-6" />
        </CompactIconButton>
      </header>
      <div class="relative flex h-45 shrink-0 flex-col items-center gap-2 pt-4 text-center">
        <Picture name="assets/home/personal_medal_top_wing.webp" fit="fill" class="absolute top-0 h-24 w-86.5" />
        <UserAvatar uid={uid} size={56} class="rounded-full border border-white" />
        <bdi class="relative max-w-60 truncate font-semibold text-sm">{name}</bdi>
        <p class="relative whitespace-pre-line px-6 text-xs">{lookupMessage('medal_badge_receive', { count: String(count.value) })}</p>
      </div>
      <div role="tablist" class="relative mx-5 grid h-8 shrink-0 grid-cols-3 rounded-full bg-black/40">
        {tabs.map((tab) => (
          <button
            key={tab.type}
            type="button"
            role="tab"
            aria-selected={tab === open.value}
            class={`pressable truncate rounded-full px-1 ${tab === open.value ? 'bg-white font-bold text-deep text-xs' : 'text-2xs'}`}
            onClick={() => {
              open.value = tab;
              track('click_medal_homepage_tab', { tab: tab.name });
            }}
          >
            {lookupMessage(tab.label)}
          </button>
        ))}
      </div>
      <Medals
        key={open.value.type}
        uid={uid}
        type={open.value.type}
        onCount={(all) => {
          count.value = all;
        }}
      />
    </div>
  );
}

/**
 * The key given by the page keeps type fixed for the life of one instance, so fetch never mixes
 * the answers of two tabs.
 */
function Medals({ uid, type, onCount }: { uid: bigint; type: MedalType; onCount: (count: bigint) => void }) {
  async function fetch() {
    const medals = await unaryCall(Profile.method.getUserMedalsV2, { uid, medalType: type }, { silent: true });
    // The narrower tabs leave the total alone, so it does not change as the reader moves between
    // them.
    if (type === MedalType.MT_UNKNOWN) onCount(medals.count);
    return medals;
  }
  return (
    <Fetched fetch={fetch} class="relative pt-10">
      {(medals) => <MedalList medals={medals} type={type} isMine={uid === currentUserId.value} />}
    </Fetched>
  );
}

function MedalList({ medals, type, isMine }: { medals: GetUserMedalsV2Resp; type: MedalType; isMine: boolean }) {
  // Both lists have to be empty for the placeholder to show, whichever tab is open.
  if (!(medals.list.length || medals.onlyAchieve.length)) {
    return (
      <div class="relative mx-auto mt-16 flex flex-col items-center gap-3 text-sm text-white/50">
        <Picture name="assets/home/my_medal_empty_placeholder.png" class="size-22.5" />
        {lookupMessage('apprentice_list_empty')}
      </div>
    );
  }
  // Achievements are read from onlyAchieve, where they are already grouped by kind, so one card
  // stands for several levels. The other two tabs read the flat list.
  if (type === MedalType.MT_ACHIEVEMENT) {
    return (
      <div class="relative flex flex-col gap-4 px-4 py-5">
        {medals.onlyAchieve.map((kind) => (
          <KindCard key={kind.type} kind={kind} />
        ))}
      </div>
    );
  }
  // Each cell gets the whole answer beside its own medal, because kindOf needs the list and the
  // level configs to put together the levels shown after a tap.
  return (
    <ul class="relative grid grid-cols-3 gap-x-2.5 gap-y-1.25 px-2 py-5">
      {medals.list.map((medal, index) => (
        <li key={index}>
          <MedalCell medal={medal} medals={medals} isMine={isMine} />
        </li>
      ))}
    </ul>
  );
}
