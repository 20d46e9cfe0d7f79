/*
 * Lets the person try pictures behind a preview of the room and save one. createBackgrounds holds
 * the shared state: the two lists, the picked picture and whether it differs from the room's. A
 * press on a card changes only the pick, which the preview follows at once; the room gets it when
 * save succeeds, and then the page closes. Tiles and renewal buttons lead to a purchase or to a
 * web shop, and both ways end in loading the lists again.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { openWebPage } from '#features/web';
import { lookupMessage } from '#l10n';
import type { ChannelBackground } from '#proto/topic_channel/background_pb';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { useCurrentRoom } from '../useCurrentRoom';
import { BackgroundPicture, moves } from './BackgroundPicture';
import { type Backgrounds, createBackgrounds, timeLeft } from './backgrounds';
import { addOwnBackground, renewBackground } from './buyBackground';
import { RoomPreview } from './RoomPreview';

/** Chooses the picture behind the room that the person is in, for everybody there. */
export default function BackgroundPage({ page }: PageProps<'mySettingBackground'>) {
  const room = useCurrentRoom(page);
  // The key makes a change of room mount everything anew. Loading runs on mount only, so without
  // the key a new room would get its own empty backgrounds and nothing would fill them.
  return room ? <BackgroundChoice key={String(room.id)} room={room} onDone={page.close} /> : null;
}

function BackgroundChoice({ room, onDone }: { room: Room; onDone: () => void }) {
  const backgrounds = useMemo(() => createBackgrounds(room), [room]);
  // Shared by the tab bar and the page view below, which is what keeps the two on the same tab.
  const tabs = useMemo(() => createTabController(), []);
  const failure = useSignal<unknown>(undefined);
  async function load() {
    // Clearing the failure first takes the error view away during a retry. As nothing has been
    // loaded yet after a failed first attempt, the loading view stands there meanwhile.
    failure.value = undefined;
    await backgrounds.load().catch((error) => {
      // Kept for the error view with its retry button, not shown as a toast. Loading after a visit
      // to the shop doesn't come through here: its failure is a toast, and the lists already there
      // stay visible.
      failure.value = error;
    });
  }
  useEffect(() => void load(), []);

  // The page closes only after the service has taken the choice. When saving fails the pick is
  // untouched, so the person can press save again.
  async function save() {
    try {
      await backgrounds.save();
      showLocalizedToast('channel_background_save_success_toast');
      onDone();
    } catch (error) {
      showRequestError(error);
    }
  }
  // The tab bar takes its labels from this array and the page view its lists, so a tab and its
  // page can't get out of step. Reading the signals here draws the page again when load brings new
  // lists.
  const views = [
    { label: lookupMessage('channel_bg_classic_title'), list: backgrounds.basic.value },
    { label: lookupMessage('channel_bg_custom_title'), list: backgrounds.own.value, isOwn: true },
  ];
  return (
    <RoomPreview
      picture={backgrounds.picked.value?.imgUrl ?? room.info.background.value}
      top={
        <ThemedTopBar
          title={lookupMessage('channel_background')}
          actions={
            <TopBarAction disabled={!backgrounds.isChanged.value} onPress={save}>
              {lookupMessage('my_save')}
            </TopBarAction>
          }
        />
      }
    >
      <div class="shrink-0 rounded-t-sheet bg-panel/90 pt-2 pb-[env(safe-area-inset-bottom)]">
        <BadgeTabBar controller={tabs} tabs={views} label={lookupMessage('channel_background')} class="px-2" />
        <div class="flex h-47.5">
          {failure.value ? (
            <NetworkErrorView error={failure.value} onRetry={load} class="m-auto" />
          ) : backgrounds.isLoaded.value ? (
            <BadgeTabPageView
              controller={tabs}
              class="min-h-0 flex-1"
              pages={views.map(({ list, isOwn }) => () => (
                <div class="scrollbar-none flex h-full gap-1.5 overflow-x-auto px-4 pt-4">
                  {isOwn ? <AddTile backgrounds={backgrounds} /> : backgrounds.store.value && <StoreTile backgrounds={backgrounds} />}
                  {list.map((background, place) => (
                    <BackgroundCard
                      key={`${background.bgId}/${place}`}
                      backgrounds={backgrounds}
                      background={background}
                      number={place + 1}
                    />
                  ))}
                </div>
              ))}
            />
          ) : (
            <LoadingView class="m-auto" />
          )}
        </div>
      </div>
    </RoomPreview>
  );
}

/**
 * Shared by the cards and the two leading tiles, so that they have one size in the row.
 */
const tile = 'pressable relative h-34 w-20 shrink-0 overflow-hidden rounded-card-small';

/**
 * Leads the list of own pictures. After a purchase the lists are loaded again and, if that worked,
 * the first of the own pictures becomes the pick, still to be saved.
 */
const AddTile = ({ backgrounds }: { backgrounds: Backgrounds }) => (
  <button
    type="button"
    class={`${tile} flex flex-col items-center justify-center gap-2.5 border border-white/10 bg-white/5 text-xs`}
    onClick={() => addOwnBackground(backgrounds)}
  >
    <Picture name="assets/channel/ic_32_add_music.webp" class="size-7" />
    {lookupMessage('channel_bg_custom_add')}
  </button>
);

/** Shows what is sold; whoever comes back may have bought something. */
const shop = ({ load }: Backgrounds, link: string) => openWebPage(link).then(load).catch(showRequestError);

/**
 * Drawn only when the service gives a shop address. Coming back runs load, which also sets the
 * pick to what the room has now, so a choice that wasn't saved is dropped.
 */
const StoreTile = ({ backgrounds }: { backgrounds: Backgrounds }) => (
  <button
    type="button"
    class={`${tile} flex flex-col items-center justify-center gap-2.5 border border-white/10 bg-white/5 text-xs`}
    onClick={() => shop(backgrounds, backgrounds.store.peek())}
  >
    <Picture name="assets/home/ic_store.webp" class="size-7" />
    {lookupMessage('channel_background_item_store')}
  </button>
);

interface BackgroundCardProps {
  backgrounds: Backgrounds;
  background: ChannelBackground;
  /** Its place among its like, to call it by */
  number: number;
}

/**
 * A card with up to two marks and a renewal button. The button has two ways: a bgId such as 12n
 * opens the sheet with offers for more days, while 0n, which counts as false, opens buyLink and
 * needs renewable to be set as well. An end of 0n shows no time; with 100,000 seconds left the
 * mark says 2 days, as 1.16 is rounded up.
 */
function BackgroundCard({ backgrounds, background, number }: BackgroundCardProps) {
  const { imgUrl, cornerMark, bgId, end, renewable, buyLink } = background;
  // Compared as objects, not by bgId, so cards that share an id aren't marked together. This holds
  // because the pick is taken from the very lists that are drawn, and load replaces both the lists
  // and the pick.
  const isPicked = backgrounds.picked.value === background;
  return (
    <span class="relative shrink-0 self-start">
      <button
        type="button"
        aria-label={`${lookupMessage('channel_background')} ${number}`}
        aria-pressed={isPicked}
        class={`${tile} border-2 ${isPicked ? 'border-violet' : 'border-transparent'}`}
        onClick={() => {
          // Changes the preview and enables the save button if this isn't the room's present
          // picture; nothing is sent yet.
          backgrounds.picked.value = background;
        }}
      >
        {moves(imgUrl) ? <BackgroundPicture address={imgUrl} /> : <NetworkImageView address={imgUrl} class="size-full" />}
      </button>
      {cornerMark && <Corner class="from-link to-accent">{cornerMark}</Corner>}
      {end > 0n && <Corner class="from-[#FF3C8C] to-violet">{timeLeft(end)}</Corner>}
      {(bgId > 0n || (renewable && buyLink)) && (
        <button
          type="button"
          class="pressable touch-target absolute inset-x-1 bottom-1.5 h-6 truncate rounded-full bg-white/90 px-1 font-semibold text-2xs text-deep"
          onClick={() => (bgId ? renewBackground(backgrounds, background) : shop(backgrounds, buyLink))}
        >
          {lookupMessage('channel_background_item_renew')}
        </button>
      )}
    </span>
  );
}

/**
 * Lets presses through to the card beneath, so the marked corner still picks the picture.
 */
const Corner = ({ class: className, children }: { class: string; children: ComponentChildren }) => (
  <span
    class={`pointer-events-none absolute inset-s-0.5 top-0.5 max-w-18 truncate rounded-ss-card-small rounded-ee-card-small bg-linear-to-r px-1.5 py-0.5 font-semibold text-2xs text-white ${className}`}
  >
    {children}
  </span>
);
