import { create } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { countActive, type FilterGroup, newGroup, wishesOf } from '#features/home/filters/filters';
import { GameAccompany, type GetTagCompanionListResp, type TagCompanionGroup } from '#proto/game_accompany/game_accompany_pb';
import type { SkillCover } from '#proto/game_accompany/skills_pb';
import { FilterChoice, type SkillListFilterGroup } from '#proto/gameaccompany/companion_pb';
import { SelectType } from '#proto/topic_channel/enums_pb';
import { HomePageRoomFilterSchema, HomePageRoomFilterOptionFlag as OptionFlag } from '#proto/topic_channel/home_page_pb';
import { createPagedList } from '#ui/lists/pagedList';

const STALE_MS = 180_000;
/** After so many companions some are recommended. */
const FIRST_GROUP = 10;
const ROOMS_AFTER = 4;

/** The same kind of filter that rooms and players are chosen by */
const groupOf = ({ name, filterChoice, filters }: SkillListFilterGroup): FilterGroup =>
  newGroup(
    create(HomePageRoomFilterSchema, {
      name,
      selectType: filterChoice === FilterChoice.FILTER_CHOICE_MULTIPLE ? SelectType.MULTIPLE : SelectType.SINGLE,
      maxSelected: filters.length,
      optionList: [
        { id: `all ${name}`, flag: OptionFlag.UNLIMITED },
        ...filters.map((filter) => ({ id: filter.value, name: filter.name, imageUri: filter.iconUrl, flag: OptionFlag.DEFAULT })),
      ],
    }),
  );

/** Who can be hired for a game, or for any. A link may ask for something beside the game, such as "price_300". */
export function createCompanionList(firstGame: string, linked: string) {
  const game = signal(firstGame);
  const wish = signal(linked);
  const groups = signal<readonly FilterGroup[]>([]);
  const recommended = signal<GetTagCompanionListResp | undefined>(undefined);
  const round = signal(0);
  const toTop = signal(0);
  let refreshedAt = 0;

  const list = createPagedList<SkillCover, Uint8Array>({
    keyOf: ({ currentSkillIntroduction }) => currentSkillIntroduction!.skillId,
    async load(loadMore) {
      if (!loadMore) void begin();
      const secondaryTabIds = [...wishesOf(groups.peek()), ...(wish.peek() ? [wish.peek()] : [])];
      const tabSelector =
        game.peek() || secondaryTabIds.length ? [{ collectionId: game.peek(), secondarySelector: [{ secondaryTabIds }] }] : [];
      const answer = await unaryCall(GameAccompany.method.getSkillList, {
        queryOption: { tabSelector },
        loadMore: loadMore ?? new Uint8Array(),
      });
      return { items: answer.skillCover, next: answer.loadMore.length ? answer.loadMore : undefined };
    },
  });

  /** What stands over the list and between the companions comes anew with their first page. */
  async function begin() {
    refreshedAt = Date.now();
    round.value++;
    try {
      recommended.value = await unaryCall(GameAccompany.method.getTagCompanionList, {}, { silent: true });
    } catch (error) {
      logWarn('companions', 'nobody is recommended', error);
    }
  }

  /** Some stand between the others, as long as nobody looks for somebody special. */
  const isOpenToAll = computed(() => !wish.value && !countActive(groups.value));
  function groupAfter(place: number): TagCompanionGroup | undefined {
    if (!isOpenToAll.value || !['', 'mobile_legends'].includes(game.value) || !recommended.value) return undefined;
    return recommended.value.groups[(place - FIRST_GROUP) / Math.max(recommended.value.interval, 1)];
  }

  /** So do the rooms in which companions wait. */
  const hasRoomsAfter = (place: number): boolean => place === ROOMS_AFTER && isOpenToAll.value;

  /** Who comes back after a while finds the list as it is now. */
  function comeBack() {
    if (!refreshedAt || Date.now() - refreshedAt < STALE_MS) return;
    toTop.value++;
    void list.refresh();
  }

  /** Each game asks something else of those who play it. */
  async function loadFilters() {
    const collectionId = game.peek();
    groups.value = [];
    try {
      const { filterGroups } = await unaryCall(GameAccompany.method.getSkillListFilter, { collectionId }, { silent: true });
      if (collectionId === game.peek()) groups.value = filterGroups.map(groupOf);
    } catch (error) {
      logWarn('companions', 'nothing to choose by', error);
    }
  }

  function chooseGame(id: string) {
    if (id === game.peek()) return;
    game.value = id;
    void loadFilters();
    void list.restart();
  }
  function choose(next: readonly FilterGroup[]) {
    groups.value = next;
    void list.restart();
  }
  function forgetWish() {
    wish.value = '';
    void list.restart();
  }

  return { list, game, wish, groups, round, toTop, groupAfter, hasRoomsAfter, comeBack, loadFilters, chooseGame, choose, forgetWish };
}
