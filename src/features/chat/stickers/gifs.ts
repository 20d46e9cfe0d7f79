import { create } from '@bufbuild/protobuf';
import { computed } from '@preact/signals';
import { serviceUrl } from '#core/rpc/endpoints';
import { ResType } from '#proto/core/enums_pb';
import { type Sticker, StickerSchema } from '#proto/emoji/emoji_pb';
import { createPagedList, type ShownList } from '#ui/pagedList';

const PAGE = 24;

/** What GIPHY, and services that answer like it, tell of a picture */
interface GifRecord {
  id: string;
  title: string;
  images: Record<'original' | 'fixed_width' | 'fixed_width_small_still', { url: string; webp?: string; width: string; height: string }>;
}
interface GifAnswer {
  data: GifRecord[];
  pagination: { total_count: number; count: number; offset: number };
}

const stickerOf = ({ id, title, images }: GifRecord): Sticker =>
  create(StickerSchema, {
    name: title || id,
    staticImageUrl: images.fixed_width_small_still.url,
    dynamicImageUrl: images.fixed_width.webp || images.original.url,
    resType: ResType.SR_GIF,
  });

/** Moving pictures from the service for them, two to a line: those in fashion, or what is found for a word. */
export function createGifSearch() {
  let keyword = '';
  const list = createPagedList<Sticker, number>({
    keyOf: ({ dynamicImageUrl }) => dynamicImageUrl,
    async load(offset = 0) {
      const query = new URLSearchParams({ offset: `${offset}`, limit: `${PAGE}`, ...(keyword && { q: keyword }) });
      const answer = await fetch(serviceUrl(`/gifs/${keyword ? 'search' : 'trending'}?${query}`));
      if (!answer.ok) throw new Error(`the pictures can't be had: ${answer.status}`);
      const { data, pagination }: GifAnswer = await answer.json();
      const next = pagination.offset + pagination.count;
      return { items: data.map(stickerOf), next: next < pagination.total_count ? next : undefined };
    },
  });
  const lines = computed(() =>
    list.items.value.flatMap((gif, index, all) => (index % 2 ? [] : [all[index + 1] ? [gif, all[index + 1]!] : [gif]])),
  );
  const byTwo: ShownList<readonly Sticker[]> = { ...list, items: lines, keyOf: ([first]) => first!.dynamicImageUrl };
  return {
    list: byTwo,
    search(text: string) {
      keyword = text;
      return list.restart();
    },
  };
}
