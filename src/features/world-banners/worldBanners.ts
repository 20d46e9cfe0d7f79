import { toJsonString } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { performanceLimits, performanceTier } from '#core/performance';
import { subscribePush } from '#core/push';
import { countLoad, noteQueue } from '#core/roomLoad';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { currentRoom } from '#features/room';
import { markupOf } from '#l10n/serverText';
import { App } from '#proto/app/app_pb';
import {
  DisplayType,
  type FlowBannerConf,
  UniformFlowBannerConfUpdatePushSchema,
  type UniformFlowBannerPush,
  type UniformFlowBannerPushExt,
  UniformFlowBannerPushScene,
  UniformFlowBannerPushSchema,
  UniformFlowBannerPushWithExtSchema,
} from '#proto/core/banner_pb';
import { fetchBannerFiles, preloadBannerPictures } from './bannerFiles';

export const SLIDE_MS = 500;
const STAY_MS = 5000;
const REPEATED_MS = 3000;
/** A slow device rests between two. */
const REST_MS = 1000;

/** Something that everybody hears of, in whichever room they are. */
export interface WorldBanner {
  readonly key: number;
  readonly push: UniformFlowBannerPush;
  /** Who has won how much with a lucky gift */
  readonly win?: UniformFlowBannerPushExt;
}

const GAME = UniformFlowBannerPushScene.UniformFlowBannerScene_Greed;
export const isOfGame = ({ scene }: UniformFlowBannerPush): boolean => scene === GAME;
export const kindIdOf = (push: UniformFlowBannerPush): number => (isOfGame(push) ? push.bannerIdNew : push.bannerId);

/** Rich ones bring their own pictures. */
export const hasOwnPictures = ({ localizableStringNew }: UniformFlowBannerPush): boolean => Boolean(localizableStringNew?.namespace);

/** Where a tap leads on a banner that says `html`: to what the tapped area shows, else to where all of it leads. */
export function linkOf(push: UniformFlowBannerPush, html: string, linkOfArea: string | undefined): string | undefined {
  // Those of games have their link in the text, and so may rich ones that have none of their own.
  const linkInText = /(?:href|url)="([^"]+)"/.exec(html)?.[1];
  return linkOfArea || (isOfGame(push) && linkInText) || push.bindingRoute || (hasOwnPictures(push) ? linkInText : undefined);
}

/** The person's own banners are never dropped. */
const isOwn = ({ push, win }: WorldBanner): boolean => {
  const me = currentUserId.peek();
  return me > 0n && (push.winnerUid === me || win?.sender?.uid === me);
};

/** Shows the banners one after the other, whoever sends how many. */
export function createWorldBanners(scope: Scope) {
  const kinds = signal<readonly FlowBannerConf[]>([]);
  const playing = signal<{ banner: WorldBanner; isLeaving: boolean } | undefined>(undefined);
  let queue: WorldBanner[] = [];
  let heard: { text: string; at: number }[] = [];
  let lastKey = 0;

  const kindOf = (push: UniformFlowBannerPush) => kinds.value.find(({ bannerId }) => bannerId === kindIdOf(push));
  const stayOf = ({ push }: WorldBanner) => (push.bannerDisplayDuration > 0 ? Number(push.bannerDisplayDuration) : STAY_MS);

  function play() {
    const banner = queue[0];
    playing.value = banner && { banner, isLeaving: false };
    if (!banner) return;
    setScopedTimeout(
      scope,
      () => {
        playing.value = { banner, isLeaving: true };
        setScopedTimeout(
          scope,
          () => {
            queue = queue.slice(1);
            noteQueue('bannerQ', queue.length);
            playing.value = undefined;
            setScopedTimeout(scope, () => playing.peek() || play(), performanceTier.peek() === 'low' ? REST_MS : 0);
          },
          SLIDE_MS,
        );
      },
      SLIDE_MS + stayOf(banner),
    );
  }

  /** The same again within three seconds came over two ways. */
  function isRepeated(text: string): boolean {
    const now = Date.now();
    heard = heard.filter(({ at }) => now - at <= REPEATED_MS);
    if (heard.some((one) => one.text === text)) return true;
    heard.push({ text, at: now });
    return false;
  }

  /** The latest make way, but never the one on the screen. */
  function trim() {
    while (queue.length > performanceLimits.peek().worldFlutterQueueCap) {
      const place = queue.findLastIndex((banner, index) => index > 0 && !isOwn(banner));
      if (place < 0) return countLoad('bannerKeepMine');
      queue.splice(place, 1);
      countLoad('bannerDrop');
    }
  }

  function add(banner: WorldBanner) {
    const isUrgent = kindOf(banner.push)?.displayType === DisplayType.DisplayType_RED_PACKET;
    // A lucky bag is soon empty: it comes next.
    queue.splice(isUrgent ? Math.min(1, queue.length) : queue.length, 0, banner);
    countLoad('bannerIn');
    trim();
    noteQueue('bannerQ', queue.length);
    if (!playing.peek()) play();
  }

  function setKinds(given: readonly FlowBannerConf[]) {
    kinds.value = given;
    const use = (kind: FlowBannerConf, local: FlowBannerConf) => {
      kinds.value = kinds.peek().map((one) => (one === kind ? local : one));
    };
    fetchBannerFiles(given, scope, use).catch((error) => logWarn('world_banner_manager', 'the animations are not kept', error));
  }

  function receive(push: UniformFlowBannerPush, text: string, win?: UniformFlowBannerPushExt) {
    if (currentRoom.peek()?.isClean.peek()) return;
    if (!win && !(push.scene in UniformFlowBannerPushScene))
      return logInfo('world_banner_manager', `banner scene not support: ${push.scene}`);
    if (isRepeated(text)) return;
    add({ key: ++lastKey, push, win });
    if (hasOwnPictures(push)) void preloadBannerPictures(markupOf(push.localizableStringNew));
  }
  subscribePush(UniformFlowBannerPushSchema, (push) => receive(push, toJsonString(UniformFlowBannerPushSchema, push)), scope);
  subscribePush(
    UniformFlowBannerPushWithExtSchema,
    (push) => push.base && receive(push.base, toJsonString(UniformFlowBannerPushWithExtSchema, push), push.ext),
    scope,
  );

  subscribePush(UniformFlowBannerConfUpdatePushSchema, ({ data }) => setKinds(data), scope);
  unaryCall(App.method.getUniformConf, {}, { silent: true }).then(
    ({ flowBannerConf }) => setKinds(flowBannerConf),
    (error) => logWarn('world_banner_manager', 'all banners look alike for now', error),
  );

  const dropWaiting = () => {
    queue = playing.peek() ? queue.slice(0, 1) : [];
  };
  /** Whoever signs out, or in as somebody else, takes nothing along. */
  scope.own(currentUserId.subscribe(dropWaiting));
  /** Who wants to see none has not only put them off. */
  watch(scope, () => void (currentRoom.value?.isClean.value && dropWaiting()));
  return { playing, kindOf };
}
