/*
 * Opens a sheet with a search field and two columns of moving pictures, and resolves to the one
 * tapped. Two signals steer it: `keyword` follows the field as it is typed, while `sought` changes
 * only when a search starts or is taken back, so the heading fits the pictures in view. A tap
 * closes the sheet with its sticker; after that GIPHY is told and the height is looked up in the
 * same search.
 */
import { signal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import type { Sticker } from '#proto/emoji/emoji_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { SearchField } from '#ui/write/SearchField';
import { createGifSearch } from './gifs';

interface Gif {
  readonly sticker: Sticker;
  /** How high it is when it is one wide */
  readonly height: number;
}

/** Lets the person choose a moving picture among those in fashion, or search for one. */
export async function pickGif({ inRoom }: { inRoom: boolean }): Promise<Gif | undefined> {
  // Every opening has a search of its own, with its own heights and pings. The chosen sticker must
  // go back to this one.
  const { list, heightOf, isFromGiphy, search, tellSent } = createGifSearch();
  const keyword = signal('');
  /** For what the pictures in view were searched */
  const sought = signal('');
  // Who empties the field sees those in fashion again.
  const stop = keyword.subscribe((text) => {
    // `subscribe` calls this at once with the empty text, and `sought` is still empty then, so
    // nothing is searched twice. Typing and deleting a word without searching for it changes
    // nothing either.
    if (text || !sought.peek()) return;
    sought.value = '';
    void search('');
  });
  const chosen = await showSheet<Sticker>(
    (sheet) => (
      <div class="flex h-full flex-col">
        <div class="flex items-center gap-1 px-4">
          <SearchField
            value={keyword}
            hint={lookupMessage('gif_picker_search_hint')}
            onSearch={(text) => {
              // The text is searched only when the person submits it, not with each letter. Until
              // then the heading and the cancel button stay as they are.
              sought.value = text.trim();
              void search(text);
            }}
            class="min-w-0 flex-1"
          />
          {sought.value && (
            <button
              type="button"
              class="pressable touch-target px-2 font-semibold text-accent text-sm"
              onClick={() => {
                // Emptying the field is enough: the subscription above sees it, clears `sought`
                // and brings back those in fashion.
                keyword.value = '';
              }}
            >
              {lookupMessage('gif_picker_search_cancel')}
            </button>
          )}
        </div>
        <h3 class="flex min-h-9 items-center gap-1 px-4 font-semibold text-sm">
          {!sought.value && (
            <>
              <Picture name="assets/gif_picker/hot@3x.webp" class="size-4" />
              {lookupMessage('gif_picker_hot')}
            </>
          )}
          {isFromGiphy.value && (
            <span dir="ltr" class="ms-auto text-2xs text-ink-quiet">
              Powered by GIPHY
            </span>
          )}
        </h3>
        <PullRefreshList list={list} empty={<EmptyStateView text={lookupMessage('gif_picker_nothing')} />} class="min-h-0 flex-1">
          {({ columns }) => (
            <div class="flex gap-1.25 px-4">
              {columns.map(({ items, lift }, index) => (
                <div
                  key={index}
                  class="flex min-w-0 flex-1 flex-col"
                  style={{ marginTop: `calc((100% - 5px) / 2 * ${-lift.height} - 5px * ${lift.count})` }}
                >
                  {items.map((gif) => (
                    <button
                      key={gif.dynamicImageUrl}
                      type="button"
                      aria-label={gif.name}
                      class="pressable mb-1.25 overflow-hidden rounded-chip bg-fill"
                      style={{ aspectRatio: 1 / heightOf(gif) }}
                      onClick={() => sheet.close(gif)}
                    >
                      <NetworkImageView
                        address={gif.dynamicImageUrl}
                        class="size-full"
                        placeholder={<img src={gif.staticImageUrl} alt="" class="size-full object-cover" />}
                      />
                    </button>
                  ))}
                </div>
              ))}
            </div>
          )}
        </PullRefreshList>
      </div>
    ),
    { label: 'asset_picker_gifIndicator', name: 'gif_picker', height: 2000, topGap: 120, inRoom },
  );
  // Ends the subscription once the sheet has closed, whether or not something was chosen.
  stop();
  if (!chosen) return undefined;
  // Not waited for, so a slow or failing ping doesn't hold up the sending.
  void tellSent(chosen);
  // The sticker itself carries no size, so its height goes along: an original of 400 by 300 gives
  // 0.75.
  return { sticker: chosen, height: heightOf(chosen) };
}
