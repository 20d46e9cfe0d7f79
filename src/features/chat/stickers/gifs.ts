/*
 * Searches moving pictures page by page and turns them into stickers that the rest of the chat can
 * show and send. `openSource` chooses between GIPHY and the service's own set, which answer in the
 * same shape, so `ask` treats them alike. Each loaded page also fills two maps by
 * `dynamicImageUrl`: the heights, which `staggered` needs for the columns, and the ping addresses,
 * which `tellSent` needs later. Both live as long as one `createGifSearch`, so a sticker must be
 * handed back to the search it came from.
 */
import { create } from '@bufbuild/protobuf';
import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { currentLanguage } from '#l10n';
import { App } from '#proto/app/app_pb';
import { ConfigType } from '#proto/app/configuration_pb';
import { ResType } from '#proto/core/enums_pb';
import { type Sticker, StickerSchema } from '#proto/emoji/emoji_pb';
import { createPagedList, type ShownList } from '#ui/lists/pagedList';
import { type Band, staggered } from '#ui/lists/staggered';

const PAGE = 25;
const GIPHY = 'https://api.giphy.com/v1';
/** What is heavier is shown smaller while one chooses. */
const LIGHT_BYTES = 400_000;

interface Rendition {
  url: string;
  /** Numbers, written as text */
  width?: string;
  height?: string;
  webp?: string;
  webp_size?: string;
}
/** What GIPHY, and the service that answers like it, tell of a picture */
interface GifRecord {
  id: string;
  title: string;
  images: Record<'original' | 'fixed_width' | 'fixed_width_small_still', Rendition> & { fixed_width_small?: Rendition };
  analytics?: { onsent?: { url: string } };
}
interface GifAnswer {
  data: GifRecord[];
  pagination: { total_count: number; count: number; offset: number };
  meta: { status: number; msg: string };
}

function stickerOf({ id, title, images }: GifRecord): Sticker {
  const { original, fixed_width: shown, fixed_width_small: small, fixed_width_small_still: still } = images;
  // A missing weight counts as 0, thus as light. At 400,001 bytes the small rendition is taken; if
  // there is none, the line for `dynamicImageUrl` falls back to the usual one, then to the
  // original.
  const light = Number(shown.webp_size ?? 0) > LIGHT_BYTES ? small?.webp : undefined;
  return create(StickerSchema, {
    name: title || id,
    staticImageUrl: still.url,
    dynamicImageUrl: light || shown.webp || original.url,
    resType: ResType.SR_GIF,
  });
}

const RANDOM_ID = 'GIPHY_RANDOM_ID';

/** The name under which GIPHY knows somebody without knowing who they are */
async function randomId(key: string): Promise<string> {
  // Asked for once and then kept in the user's settings. A failure gives an empty name that isn't
  // stored, so the next search that is opened asks again.
  const known = userSettingGetText(RANDOM_ID);
  if (known) return known;
  try {
    const answer = await fetch(`${GIPHY}/randomid?${new URLSearchParams({ api_key: key })}`);
    const { data }: { data: { random_id: string } } = await answer.json();
    userSettingSet(RANDOM_ID, data.random_id);
    return data.random_id;
  } catch {
    return ''; // it isn't needed
  }
}

/** With a key the pictures come from GIPHY itself, else from this service's own set. */
async function openSource(): Promise<{ address: string; common: Record<string, string> }> {
  const { emojiConfig } = await unaryCall(App.method.getConfig, { type: ConfigType.EMOJI }, { silent: true });
  // GIPHY needs both the switch and a token; if either is missing, the service's own pictures are
  // used.
  const key = emojiConfig?.enableGiphy ? emojiConfig.giphyToken : '';
  if (!key) return { address: serviceUrl('/gifs'), common: {} };
  return { address: `${GIPHY}/gifs`, common: { api_key: key, rating: 'pg-13', random_id: await randomId(key) } };
}

/** Moving pictures from the service for them, in two columns: those in fashion, or what is found for a word. */
export function createGifSearch() {
  let keyword = '';
  // The promise is kept rather than its result, so that pages asked for at the same time share one
  // request for the configuration.
  let source: ReturnType<typeof openSource> | undefined;
  const isFromGiphy = signal(false);
  const pings = new Map<string, string>();
  /** How high each is when it is one wide */
  const heights = new Map<string, number>();

  async function ask(offset: number): Promise<GifAnswer> {
    source ??= openSource();
    const { address, common } = await source.catch((error) => {
      // A failed source is forgotten, or every later page would fail with the same old error. This
      // page still fails.
      source = undefined;
      throw error;
    });
    isFromGiphy.value = address.startsWith(GIPHY);
    // Just the language without its region: "pt-BR" becomes "pt".
    const lang = currentLanguage.peek().split('-', 1)[0]!;
    // An empty keyword adds no `q`, and the address below then asks for `trending`.
    const query = new URLSearchParams({ ...common, lang, offset: `${offset}`, limit: `${PAGE}`, ...(keyword && { q: keyword }) });
    const response = await fetch(`${address}/${keyword ? 'search' : 'trending'}?${query}`);
    const answer: GifAnswer = await response.json();
    // Failures are told in the body's `meta`. Throwing hands them to the paged list instead of
    // showing an empty page.
    if (answer.meta.status !== 200) throw new Error(`the pictures can't be had: ${answer.meta.msg}`);
    return answer;
  }

  const list = createPagedList<Sticker, number>({
    keyOf: ({ dynamicImageUrl }) => dynamicImageUrl,
    async load(offset = 0) {
      const { data, pagination } = await ask(offset);
      const items = data.map((record) => {
        const gif = stickerOf(record);
        const { width, height } = record.images.original;
        // 200 wide and 100 high gives 0.5. Missing sizes give NaN, which becomes 1, a square.
        heights.set(gif.dynamicImageUrl, Number(height) / Number(width) || 1);
        if (record.analytics?.onsent) pings.set(gif.dynamicImageUrl, record.analytics.onsent.url);
        return gif;
      });
      // With 60 pictures, offset 25 and count 25 lead on to 50; offset 50 and count 10 reach 60,
      // and undefined ends the list.
      const next = pagination.offset + pagination.count;
      return { items, next: next < pagination.total_count ? next : undefined };
    },
  });
  const heightOf = ({ dynamicImageUrl }: Sticker) => heights.get(dynamicImageUrl) ?? 1;
  // The map of heights isn't a signal. This works because `load` fills it before its items enter
  // the list.
  const bands = computed(() => staggered(list.items.value, heightOf));
  const inColumns: ShownList<Band<Sticker>> = { ...list, items: bands, keyOf: (band) => bands.value.indexOf(band) };
  return {
    list: inColumns,
    heightOf,
    /** Whoever shows pictures of GIPHY says so. */
    isFromGiphy: isFromGiphy as ReadonlySignal<boolean>,
    search(text: string) {
      // Must be set before the restart, since `ask` reads it when the first page is loaded.
      keyword = text;
      return list.restart();
    },
    /** GIPHY wants to hear which of its pictures are sent. */
    async tellSent({ dynamicImageUrl }: Sticker) {
      // The service's own pictures may come without a ping, and then there is nobody to tell.
      const ping = pings.get(dynamicImageUrl);
      if (!ping) return;
      const address = new URL(ping);
      // `set` keeps what the address already carries: `?id=7` becomes `?id=7&api_key=…`, followed
      // by the rest and the time.
      for (const [name, value] of Object.entries({ ...(await source)?.common, ts: `${Date.now()}` })) address.searchParams.set(name, value);
      // With `no-cors` the answer can't be read, so only a request that fails outright is logged.
      await fetch(address, { mode: 'no-cors' }).catch((error) => logWarn('gifs', 'the service was not told', error));
    },
  };
}
