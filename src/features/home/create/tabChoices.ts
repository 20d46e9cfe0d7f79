import { batch, signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { myProfile } from '#features/account';
import { RANKED_GAME } from '#features/people/rankedGame';
import type { PlainMessageKey } from '#l10n';
import { type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import type { DisplayScenes } from '#proto/topic_channel/enums_pb';
import {
  GameTagFlag,
  GameTagType,
  SecondaryTabSetSelectLimit as Limit,
  type SecondaryTabSet,
  type TabInfo,
  TabInfoGameType,
} from '#proto/topic_channel/tab_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { type Chosen, choose, type Rules } from './choices';

/** The person's own rank in the game, with those next to it: whom they can play with. */
export function ranksAround(own: TagCollection | undefined, ranks: SecondaryTabSet): Chosen {
  const section = own?.sections.find(({ wellKnownType }) => wellKnownType === WellKnownType.RANK);
  const rank = section?.tagsSelectorInput?.tags.find(({ selected }) => selected);
  const place = ranks.secondaryTabList.findIndex(({ localizeId }) => rank && localizeId === rank.id);
  return place < 0 ? [] : [place - 1, place, place + 1].filter((near) => ranks.secondaryTabList[near]);
}

/** What can be told about a room for a game, and what was chosen of it: mode, ranks, players. */
export function createTabChoices(displayScenes: DisplayScenes) {
  const sets = signal<readonly SecondaryTabSet[]>([]);
  const chosen = signal<ReadonlyMap<SecondaryTabSet, Chosen>>(new Map());
  let tabId = 0;

  const chosenTabs = () => sets.value.flatMap((set) => (chosen.value.get(set) ?? []).map((place) => set.secondaryTabList[place]!));
  const isFor = (flag: GameTagFlag) => chosenTabs().some((tab) => tab.flag === flag);
  const isRank = ({ gameTagType }: SecondaryTabSet) => gameTagType === GameTagType.GAME_TAG_RANK;
  const ownCard = () => myProfile.peek()?.gameTags.find((game) => game.id === RANKED_GAME);
  const ownRanks = (ranks: SecondaryTabSet) => ranksAround(ownCard(), ranks);
  const last = openBox<string>('game_mlbb_box_key');
  const lastKey = () => `game_mlbb_select_key_${currentUserId.peek()}`;
  /** Ranked matches are played among neighbours; to a classic one everybody can come. */
  const rulesOf = (set: SecondaryTabSet): Rules =>
    isRank(set) && isFor(GameTagFlag.FLAG_CLASSIC) ? { ...set, selectLimit: Limit.NO_LIMIT } : set;

  /** Offers these, with those on that are known. Where none is, the person's own ranks are. */
  function show(found: readonly SecondaryTabSet[], known: readonly number[]): void {
    const toldOf = (set: SecondaryTabSet): Chosen =>
      set.secondaryTabList.flatMap(({ secondaryTabId }, place) => (known.includes(secondaryTabId) ? place : []));
    const isKnown = found.some((set) => toldOf(set).length);
    batch(() => {
      sets.value = found;
      chosen.value = new Map(found.map((set) => [set, isRank(set) && !isKnown ? ownRanks(set) : toldOf(set)]));
    });
  }

  return {
    sets,
    show,
    chosen,
    rulesOf,
    /** Shows what can be told about this kind of room, with what was told before. */
    async load(id: number, told: readonly number[] = []): Promise<void> {
      tabId = id;
      sets.value = [];
      const known = told.length ? told : ((await last).get(lastKey())?.split(', ').map(Number) ?? []);
      const { secondaryTabInfo } = await unaryCall(TopicChannel.method.listSecondaryTab, { tabIdList: [id], displayScenes });
      if (id === tabId) show(secondaryTabInfo[id]?.secondaryTabSet ?? [], known);
    },
    toggle(set: SecondaryTabSet, place: number) {
      const next = new Map(chosen.peek()).set(set, choose(rulesOf(set), chosen.peek().get(set) ?? [], place));
      const ranks = sets.peek().find(isRank);
      if (ranks && set.secondaryTabList[place]?.flag === GameTagFlag.FLAG_RANKING) next.set(ranks, ownRanks(ranks));
      chosen.value = next;
    },
    /** In ranked matches it matters who comes. */
    mayBeAny: (set: SecondaryTabSet) => !(isRank(set) && isFor(GameTagFlag.FLAG_RANKING)),
    /** Any will do. */
    clear(set: SecondaryTabSet) {
      chosen.value = new Map(chosen.peek()).set(set, []);
    },
    ids: () => chosenTabs().map(({ secondaryTabId }) => secondaryTabId),
    /**
     * What a public room for this game has to say: for which ranks, where it is for ranked matches, and for how many. Who
     * hasn't told their own rank is asked for it first, since it says who fits. What is said counts for the next time, also
     * when the room isn't public.
     */
    async missing(tab: Pick<TabInfo, 'gameType'> | undefined, isPublic = true): Promise<PlainMessageKey[]> {
      if (tab?.gameType !== TabInfoGameType.GAME_MLBB) return [];
      const ranks = sets.peek().find(isRank);
      if (isPublic && ranks && isFor(GameTagFlag.FLAG_RANKING) && !chosen.peek().get(ranks)?.length && !ownCard()) {
        await (await import('#features/profile/gameCards/editGameCard')).editCardOf(RANKED_GAME);
        chosen.value = new Map(chosen.peek()).set(ranks, ownRanks(ranks));
      }
      // Before they have come, nothing can have been chosen.
      if (sets.peek().length) {
        const told = chosenTabs().map(({ secondaryTabId }) => secondaryTabId);
        void (await last).set(lastKey(), told.join(', ') || undefined);
      }
      if (!isPublic) return [];
      const isMissing = (type: GameTagType) => {
        const set = sets.peek().find(({ gameTagType }) => gameTagType === type);
        return set !== undefined && !chosen.peek().get(set)?.length;
      };
      return [
        ...(isFor(GameTagFlag.FLAG_RANKING) && isMissing(GameTagType.GAME_TAG_RANK) ? ['publish_channel_ranking_empty' as const] : []),
        ...(isMissing(GameTagType.GAME_TAG_PLAYERS_NUM) ? ['publish_channel_players_num_empty' as const] : []),
      ];
    },
  };
}

export type TabChoices = ReturnType<typeof createTabChoices>;
