/*
 * Answers the app's request for the extra rows of the profile. Each row is translated for the
 * caller and, where it has a function that tells news, ends with what that function found for
 * them.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Base, type MenuItemSchema } from '#proto/vemo/base/base_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { pictureUrl } from '#server/pictures/pictures';
import { rewardedTasks } from './tasksPage';
import { webLink } from './webLink';

/** Rows on "Me" that lead to pages of the service, and what is new there: it stands at their end, one after the other. */
const menus: readonly { name: string; icon: string; link: string; tells?: typeof rewardedTasks }[] = [
  { name: 'Tasks of today', icon: 'check-mark-button', link: '/omcCommonality/tasks/?fullScreen=0', tells: rewardedTasks },
];

export function routes(router: Router, service: Service) {
  router.rpc(Base.method.getProfileExtInfo, (_request, context) => ({
    inviteInfo: { enabled: true },
    menus: menus.map(({ name, icon, link, tells }, index): MessageInitShape<typeof MenuItemSchema> => {
      const language = languageOf(context);
      // A row without such a function has no news, and the caller isn't looked up for it.
      const news = tells?.(service, callerOf(context)).map((task) => named(task.name, language)) ?? [];
      // Two tasks give three items: a bold "+2", then both names. Without news the list stays
      // empty instead of showing "+0".
      return {
        index,
        icon: pictureUrl(icon),
        name: named(name, language),
        url: webLink(link),
        showItems: news.length ? [`<b>+${news.length}</b>`, ...news].map((contentHtml) => ({ contentHtml })) : [],
      };
    }),
  }));
}
