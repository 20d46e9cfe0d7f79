/*
 * Lets the person choose which quick chats they have at hand, put them in order and try them out.
 * Once the catalogue is loaded, two sections appear: the equipped items, and the remaining ones by
 * category. Both read the same equipped signal, so adding or removing an item moves it between
 * them without loading again. Adding and removing go through one tap guard, and the previews of
 * both sections play on one player handed down by context.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useRef, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { areOffersOff } from '#core/store/howOften';
import { createNewMark } from '#core/store/newMark';
import { lookupMessage } from '#l10n';
import { createPlayer } from '#platform/soundPlayer';
import type { VoiceBallCategoryV2 } from '#proto/channelmusic/voice_ball_pb';
import { SortableList } from '#ui/lists/SortableList';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { showInTurn } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { createTapGuard } from '#ui/press/press';
import { showSpotlight } from '#ui/tell/spotlight';
import { clearUnread, hasUnread, keyOf, type QuickChats, setHint } from './catalogue';
import { equip, equipped, isEquipped, loadToEquip, moveEquipped, unequip } from './equipped';
import { openQuickChatFeedback } from './feedback';
import { createClipPlayer } from './playing';
import { NewBadge, QuickChatRow, Trial } from './QuickChatRow';

/**
 * Remembers whether the sorting guide is still to be shown; explainSorting clears it as soon as
 * there is a row to point at.
 */
const sortingMark = createNewMark('quick_chat_setting_guide', { ofDevice: true });

/** When a row goes, the next one comes under the finger: a second tap must not take that one too. */
const ROW_CHANGE_MS = 400;
/**
 * One guard serves adding and removing alike, since each of them shifts rows in both sections.
 */
const rows = createTapGuard();
const changeRows = (change: () => void) =>
  void rows.run(() => {
    // The change itself happens at once. Only the promise waits, 400 ms, so the guard stays
    // occupied while the rows under the finger are new.
    change();
    return new Promise((settled) => setTimeout(settled, ROW_CHANGE_MS));
  });

/** What the person has at hand in rooms, and everything that they could have. */
export default function QuickChatSettingsPage({ scope }: PageProps<'quickChatSetting'>) {
  // One signal holds all three states. The two words are strings and the catalogue is an object,
  // which is how the `typeof` check below tells that there is something to list.
  const catalogue = useSignal<QuickChats | 'loading' | 'failed'>('loading');
  // The initializer runs only on the first render, so the page keeps the same player however often
  // it is redrawn, and a playing row goes on being recognised.
  const [player] = useState(() => createClipPlayer(createPlayer(), scope));
  async function load() {
    catalogue.value = 'loading';
    setHint(false);
    // An undefined result counts as a failure. The retry button runs load again from the top, so
    // the loading view comes back first.
    catalogue.value = (await loadToEquip()) ?? 'failed';
  }
  useEffect(() => void load(), []);
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('quick_chat_setting_page_title')}
        actions={
          <CompactIconButton label={lookupMessage('feed_back')} onPress={() => void openPage('mySettingFeedback', { from: '1' })}>
            <Picture name="assets/channel/ic_quick_chat_customer.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <Trial.Provider value={player}>
        {catalogue.value === 'loading' && <LoadingView />}
        {catalogue.value === 'failed' && <NetworkErrorView error={undefined} onRetry={load} />}
        {typeof catalogue.value === 'object' && (
          <div class="min-h-0 flex-1 overflow-y-auto px-4 pb-[calc(env(safe-area-inset-bottom)+24px)]">
            <Equipped />
            <Others categories={catalogue.value.categoryList} />
          </div>
        )}
      </Trial.Provider>
    </div>
  );
}

/**
 * Without `pressed` the attribute is left out, and a screen reader announces a plain button
 * instead of a toggle.
 */
const SmallAction = ({ onPress, pressed, children }: { onPress: () => void; pressed?: boolean; children: ComponentChildren }) => (
  <button
    type="button"
    aria-pressed={pressed}
    class="pressable touch-target flex items-center gap-1 rounded-full border border-ink/10 px-3 py-1 font-semibold text-xs"
    onClick={onPress}
  >
    {children}
  </button>
);

const SectionHead = ({ title, children }: { title: string; children?: ComponentChildren }) => (
  <div class="flex min-h-10 items-center justify-between gap-3 py-2">
    <h2 class="font-semibold text-sm">{title}</h2>
    {children}
  </div>
);

/**
 * Class names and not a component: the frame that both lists share.
 */
const Rows = 'overflow-hidden rounded-card border border-divider divide-y divide-divider';

function Equipped() {
  const isSorting = useSignal(false);
  const items = equipped.value;
  const place = useRef<HTMLElement>(null);
  // One item can't be sorted, so the guide needs at least two, as the sort button does.
  const isGuided = items.length > 1 && sortingMark.isDue();
  // Runs again when isGuided changes, for example when a second item is equipped while the page is
  // open. The turn may come later than this effect, so the `when` condition looks at the mark once
  // more and checks that the section is still mounted.
  useEffect(() => {
    if (isGuided && !areOffersOff())
      void showInTurn(explainSorting, { kind: 'news', when: () => sortingMark.isDue() && Boolean(place.current) });
  }, [isGuided]);
  async function explainSorting() {
    isSorting.value = true; // so that its handles are there
    // Setting the signal only schedules a render; the row is looked up a frame later, when its
    // handle has been drawn.
    await new Promise(requestAnimationFrame);
    const first = place.current?.querySelector('li');
    // With no row to point at, the mark stays due and the guide can still come another time.
    if (!first) return;
    // Cleared before the spotlight is awaited, so the guide counts as shown however the person
    // leaves it.
    sortingMark.clear();
    await showSpotlight(first, (close) => (
      <>
        <Picture name="assets/channel/ic_quick_chat_sort.webp" class="size-10" />
        <p class="font-semibold text-base">{lookupMessage('quick_chat_setting_guide_title')}</p>
        <CapsuleButton onPress={close}>{lookupMessage('quick_chat_setting_guide_positive')}</CapsuleButton>
      </>
    ));
  }
  return (
    <section ref={place}>
      <SectionHead title={`${lookupMessage('quick_chat_setting_equipped_title')} ${items.length}/9`}>
        {items.length > 1 && (
          <SmallAction pressed={isSorting.value} onPress={() => (isSorting.value = !isSorting.value)}>
            <Picture
              name={isSorting.value ? 'assets/channel/ic_quick_chat_check.webp' : 'assets/channel/ic_quick_chat_sort.webp'}
              class="size-4"
            />
            {lookupMessage(isSorting.value ? 'quick_chat_setting_sort_ok' : 'quick_chat_setting_sort')}
          </SmallAction>
        )}
      </SectionHead>
      {items.length === 0 && (
        <EmptyStateView picture="assets/default/empty_quick_chats.webp" text={lookupMessage('quick_chat_no_equipped_tips')} />
      )}
      <SortableList items={items} keyOf={keyOf} onMove={moveEquipped} class={items.length ? Rows : ''}>
        {(item, grip) => (
          <QuickChatRow
            item={item}
            action={
              <CompactIconButton label={lookupMessage('control_remove')} onPress={() => changeRows(() => unequip(item))}>
                <Picture name="assets/channel/list_tile_delete.webp" class="size-6" />
              </CompactIconButton>
            }
            trailing={isSorting.value && grip}
          />
        )}
      </SortableList>
    </section>
  );
}

/**
 * Lists what isn't equipped yet, one category at a time. A category with an empty list isn't
 * offered either, because `every` holds for an empty list.
 */
function Others({ categories }: { categories: readonly VoiceBallCategoryV2[] }) {
  // Keeps the id and not the category, and starts with the first one. Without categories it is
  // undefined, and the section isn't drawn.
  const chosen = useSignal(categories[0]?.categoryId);
  /** One whose items are all equipped has nothing more to offer. */
  const offered = categories.filter(({ messageList }) => !messageList.every(isEquipped));
  // The chosen category drops out of `offered` when its last item is equipped. The first one
  // offered then stands in, while `chosen` keeps its value: with A, B and C offered and B chosen,
  // equipping all of B shows A, and removing one of B's items from the equipped ones brings B
  // back.
  const current = offered.find(({ categoryId }) => categoryId === chosen.value) ?? offered[0];
  // What was new has been seen when the person looks elsewhere.
  useSignalEffect(() => {
    // Searches all categories and not just the offered ones, so a category that has just been
    // fully equipped is still found. The returned cleanup runs before the effect's next run and on
    // unmount, so it clears the category being left and not the one just opened.
    const shown = categories.find(({ categoryId }) => categoryId === chosen.value)?.messageList ?? [];
    return () => clearUnread(shown);
  });
  // Has to stay below the hooks, which must run in the same order on each render.
  if (!current) return null;
  return (
    <section>
      <SectionHead title={lookupMessage('quick_chat_setting_others_title')}>
        <SmallAction onPress={() => void openQuickChatFeedback()}>{lookupMessage('quick_chat_setting_want_more')}</SmallAction>
      </SectionHead>
      <div role="radiogroup" class="scrollbar-none sticky top-0 z-2 -mx-4 flex gap-2 overflow-x-auto bg-fill px-4 py-2">
        {offered.map((category) => (
          <CategoryCard
            key={String(category.categoryId)}
            category={category}
            isChosen={category === current}
            onChoose={() => {
              // Besides changing the list, this makes the effect above run again, which clears the
              // unread marks of the previous choice.
              chosen.value = category.categoryId;
            }}
          />
        ))}
      </div>
      {current.authorId > 0n && (
        <p class="flex items-center gap-1 pt-3 text-xs">
          <span class="text-ink-quiet">{lookupMessage('quick_chat_create_by_text')}</span>
          <AvatarImage uid={current.authorId} size={18} />
          <bdi class="font-semibold text-accent">{current.authorName}</bdi>
        </p>
      )}
      <ul class={`mt-3 ${Rows}`}>
        {current.messageList
          .filter((item) => !isEquipped(item))
          .map((item) => (
            <li key={keyOf(item)}>
              <QuickChatRow
                item={item}
                action={
                  <CompactIconButton label={lookupMessage('add')} onPress={() => changeRows(() => equip(item))}>
                    <Picture name="assets/channel/list_tile_add.webp" class="size-6" />
                  </CompactIconButton>
                }
              />
            </li>
          ))}
      </ul>
    </section>
  );
}

interface CategoryCardProps {
  category: VoiceBallCategoryV2;
  /**
   * Follows the category on view and not the stored choice, so one that stands in for a fully
   * equipped category is marked too.
   */
  isChosen: boolean;
  onChoose: () => void;
}

const CategoryCard = ({ category, isChosen, onChoose }: CategoryCardProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a native radio can't hold the card's look
  <button
    type="button"
    role="radio"
    aria-checked={isChosen}
    class={`pressable relative h-15 w-27 shrink-0 overflow-hidden rounded-card-small ${isChosen ? 'ring-2 ring-accent' : 'opacity-80'}`}
    onClick={onChoose}
  >
    {category.categoryImageUrl ? (
      <NetworkImageView address={category.categoryImageUrl} class="size-full" />
    ) : (
      <Picture name="assets/channel/img_quick_chat_category_default.webp" class="size-full" />
    )}
    <span class="absolute inset-x-0 bottom-0 bg-linear-to-t from-black/60 px-2 pt-3 pb-1 text-start font-semibold text-white text-xs">
      {category.categoryName}
    </span>
    {hasUnread(category.messageList) && <NewBadge class="absolute inset-e-1 top-1" />}
  </button>
);
