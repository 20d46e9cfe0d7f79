/*
 * Keeps the gifts that can be chosen in one room as a list of tabs: the categories the service
 * sends, then one last tab for the person's own backpack. The two halves are filled apart from
 * each other, categories by reload and the backpack by refreshBackpack or keepBackpack, and the
 * computed tabs joins them again when either changes. state and failure speak for the categories
 * alone; a backpack that can't be refreshed is just logged. Nothing is fetched until prepare,
 * reload or refreshBackpack is called, or a push says that the gift settings have changed.
 */
import { create } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { type LocalizableString, LocalizableStringSchema } from '#proto/core/text_pb';
import { Backpack } from '#proto/gift/backpack_pb';
import { GiftPayType } from '#proto/gift/enums_pb';
import { type Gift, GiftType } from '#proto/gift/gift_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import { keepEffects } from './effects/effectFiles';

/**
 * A link can't name this tab: idOf in wish.ts accepts digits alone, so a tab id read from a link
 * is 0n or more.
 */
export const BACKPACK = -1n;

/** A gift to choose. In the backpack it has a count and costs nothing. */
export interface GiftItem {
  gift: Gift;
  count?: number;
}
export interface GiftTab {
  id: bigint;
  name?: LocalizableString;
  items: readonly GiftItem[];
}

const backpackName = create(LocalizableStringSchema, { namespace: 'app', id: 'present_tab_backpack', defaultValue: 'Backpack' });

/** The gifts that can be given in a room, and those that the person has already. */
export function createShop(channelId: bigint, scope: Scope) {
  const categories = signal<readonly GiftTab[]>([]);
  const backpack = signal<readonly GiftItem[]>([]);
  const state = signal<'loading' | 'ready' | 'failed'>('loading');
  const failure = signal<unknown>(undefined);
  const quietly = { silent: true, signal: scope.signal };

  async function reload(): Promise<void> {
    try {
      const supportedPayType = [GiftPayType.COIN, GiftPayType.AMETHYST];
      const { category } = await unaryCall(GiftSrv.method.getGiftListV2, { channelId, supportedPayType }, quietly);
      categories.value = category.map(({ id, name, list }) => ({ id, name, items: list.map((gift) => ({ gift })) }));
      state.value = 'ready';
      keepEffects(
        category.flatMap(({ list }) => list),
        scope,
      );
    } catch (error) {
      // The calls carry the scope's signal, so one that is cut off by the end of the scope lands
      // here and is no failure to report.
      if (scope.ended) return;
      logWarn('gifts', 'no gift list', error);
      failure.value = error;
      // When gifts are already on show, a failed reload leaves them there, since categories
      // changes after an answer and not before. retry sets 'loading' first, so a second failure is
      // told as 'failed' again.
      if (state.peek() === 'loading') state.value = 'failed';
    }
  }

  /** Boxes stay in the backpack when they are used up. */
  function keepBackpack(items: readonly { info?: Gift; count: number }[]) {
    // An entry without info is dropped. With count 0 an ordinary gift is dropped too, while one of
    // type GIFT_TYPE_SELF_OPEN stays with its count of 0.
    backpack.value = items.flatMap(({ info, count }) =>
      info && (count > 0 || info.giftType === GiftType.GIFT_TYPE_SELF_OPEN) ? [{ gift: info, count }] : [],
    );
  }

  async function refreshBackpack(): Promise<void> {
    try {
      keepBackpack((await unaryCall(Backpack.method.getGiftItemList, {}, quietly)).giftList);
    } catch (error) {
      if (!scope.ended) logWarn('gifts', 'the backpack is not refreshed', error);
    }
  }

  subscribePush(GiftPushMessageSchema, ({ event }) => void (event.case === 'onGiftConfigChange' && reload()), scope);

  return {
    state,
    failure,
    tabs: computed<readonly GiftTab[]>(() => [...categories.value, { id: BACKPACK, name: backpackName, items: backpack.value }]),
    backpack,
    reload,
    retry: () => {
      state.value = 'loading';
      return reload();
    },
    keepBackpack,
    refreshBackpack,
    /** Fetches the gifts unless they are here. */
    prepare: () => void (state.peek() !== 'ready' && reload()),
    // Looks through the categories and not the backpack. A gift that stands in several tabs is
    // taken from the first one, and peek keeps the caller from being run again when the list
    // changes.
    giftOf: (giftId: bigint): Gift | undefined =>
      categories.peek().flatMap(({ items }) => items).find(({ gift }) => gift.giftId === giftId)?.gift, // biome-ignore format: one chain
  };
}

export type Shop = ReturnType<typeof createShop>;
