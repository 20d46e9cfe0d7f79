import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { type FilterGroup, newGroup, wishesOf } from '#features/home/filters/filters';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import type { SkillCover } from '#proto/game_accompany/skills_pb';
import { FilterChoice, type SkillListFilterGroup } from '#proto/gameaccompany/companion_pb';
import { SelectType } from '#proto/topic_channel/enums_pb';
import { HomePageRoomFilterSchema, HomePageRoomFilterOptionFlag as OptionFlag } from '#proto/topic_channel/home_page_pb';
import { createPagedList } from '#ui/pagedList';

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

  const list = createPagedList<SkillCover, Uint8Array>({
    keyOf: ({ currentSkillIntroduction }) => currentSkillIntroduction!.skillId,
    async load(loadMore = new Uint8Array()) {
      const secondaryTabIds = [...wishesOf(groups.peek()), ...(wish.peek() ? [wish.peek()] : [])];
      const tabSelector =
        game.peek() || secondaryTabIds.length ? [{ collectionId: game.peek(), secondarySelector: [{ secondaryTabIds }] }] : [];
      const answer = await unaryCall(GameAccompany.method.getSkillList, { queryOption: { tabSelector }, loadMore });
      return { items: answer.skillCover, next: answer.loadMore.length ? answer.loadMore : undefined };
    },
  });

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

  return { list, game, wish, groups, loadFilters, chooseGame, choose, forgetWish };
}
