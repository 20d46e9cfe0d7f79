import { md5Hex } from '#core/digest';
import { downloadInto } from '#core/files/download';
import { fileAddress } from '#core/files/files';
import { performanceTier } from '#core/performance';
import type { Scope } from '#core/scope';
import type { FlowBannerConf } from '#proto/core/banner_pb';
import { processImageUrl } from '#ui/pictures/addresses';
import { preloadPicture } from '#ui/pictures/preload';

const parts = ['url', 'url2', 'url3', 'urlNew', 'url2New', 'url3New'] as const;
/** A slow device rests between two kinds. */
const REST_MS = 500;
const MOST_PICTURES = 4;
const LOAD_MS = 3000;

/** A changed animation has another address, and so a folder of its own. */
async function localFile(id: number, address: string, scope: Scope): Promise<string> {
  const path = await downloadInto(address, `lottie/banner/${id}/${md5Hex(address)}`);
  const local = path && (await fileAddress(path, scope));
  // The ending tells the player what it is.
  return local ? `${local}#${path.split('/').at(-1)}` : address;
}

/** Brings what the kinds of banners are drawn with to this device, one after the other, so that it plays at once. */
export async function fetchBannerFiles(
  kinds: readonly FlowBannerConf[],
  scope: Scope,
  onFetched: (kind: FlowBannerConf, local: FlowBannerConf) => void,
): Promise<void> {
  for (const kind of kinds) {
    const wanted = parts.filter((part) => kind[part]);
    if (scope.ended) return;
    if (!wanted.length) continue;
    const local = { ...kind };
    for (const part of wanted) local[part] = await localFile(kind.bannerId, kind[part], scope);
    if (!scope.ended) onFetched(kind, local);
    if (performanceTier.peek() === 'low') await new Promise((resolve) => setTimeout(resolve, REST_MS));
  }
}

/** Fetches the first pictures of a banner that still waits for its turn. */
export async function preloadBannerPictures(html: string): Promise<void> {
  const pictures = [...new DOMParser().parseFromString(html, 'text/html').querySelectorAll('img')];
  for (const picture of pictures.filter(({ src }) => /^https?:/.test(src)).slice(0, MOST_PICTURES)) {
    const [width, height] = ['width', 'height'].map((side) => Number(picture.getAttribute(side)) || 100);
    await preloadPicture(processImageUrl(picture.getAttribute('src')!, { width, height, webp: true }), LOAD_MS);
  }
}
