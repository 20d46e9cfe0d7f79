import { GroupAttribute } from '#proto/group/enums_pb';
import { Search, SearchMode } from '#proto/search/search_pb';
import { callerOf } from '#server/caller';
import { groupInfoOf, groupOf } from '#server/groups/groups';
import { userInfosOf } from '#server/profile/people';
import type { Router, Service } from '#server/service';

const AS_A_RULE = 10;
const MOST = 50;

/** People and public groups, found by the number that they tell each other or by a part of their names. */
export function routes(router: Router, service: Service) {
  const found = (query: string, values: readonly (string | number)[]) =>
    service.database.all<{ id: bigint }>(`${query} LIMIT ? OFFSET ?`, values).map(({ id }) => id);

  router.rpc(Search.method.search, ({ keyword, userSearchMode, groupSearchMode, limit }, context) => {
    const caller = callerOf(context);
    const words = keyword.trim();
    const page = [Math.min(limit?.limit || AS_A_RULE, MOST), limit?.offset ?? 0];
    const matches = (mode: SearchMode, number: string, name: string) =>
      mode === SearchMode.MODE_EXACT_MATCH ? `CAST(${number} AS TEXT) = ?` : `instr(lower(${name}), lower(?)) > 0`;
    const people =
      words && userSearchMode
        ? found(
            `SELECT uid AS id FROM profile JOIN account USING (uid) WHERE cancelled_at IS NULL AND ban_reason IS NULL
               AND ${matches(userSearchMode, 'username', 'nickname')} ORDER BY length(nickname), uid`,
            [words, ...page],
          )
        : [];
    const groups =
      words && groupSearchMode
        ? found(
            `SELECT id FROM chat_group WHERE NOT ended AND attribute = ${GroupAttribute.PUBLIC}
               AND ${matches(groupSearchMode, 'display_id', 'name')} ORDER BY length(name), id`,
            [words, ...page],
          )
        : [];
    return {
      userSearchResults: { userSearchResults: userInfosOf(service, people), total: people.length },
      groupSearchResult: {
        groupSearchResults: groups.map((id) => groupInfoOf(service, groupOf(service, id), caller)),
        total: groups.length,
      },
    };
  });
}
