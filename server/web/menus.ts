import type { MessageInitShape } from '@bufbuild/protobuf';
import { Base, type MenuItemSchema } from '#proto/vemo/base/base_pb';
import { callerOf, languageOf } from '#server/caller';
import { named } from '#server/configuration/names';
import { pictureUrl } from '#server/pictures/pictures';
import type { Router, Service } from '#server/service';
import { waitingRewards } from './tasksPage';
import { webLink } from './webLink';

/** Rows on "Me" that lead to pages of the service, and what stands at their end. */
const menus: readonly { name: string; icon: string; link: string; tells?: (service: Service, uid: bigint) => number }[] = [
  { name: 'Tasks of today', icon: 'glowing-star', link: '/omcCommonality/tasks/?fullScreen=0', tells: waitingRewards },
  { name: 'Golden beans', icon: 'bean', link: '/omcCommonality/beans/?fullScreen=0' },
];

export function routes(router: Router, service: Service) {
  router.rpc(Base.method.getProfileExtInfo, (_request, context) => ({
    inviteInfo: { enabled: true },
    menus: menus.map(({ name, icon, link, tells }, index): MessageInitShape<typeof MenuItemSchema> => {
      const count = tells?.(service, callerOf(context)) ?? 0;
      return {
        index,
        icon: pictureUrl(icon),
        name: named(name, languageOf(context)),
        url: webLink(link),
        showItems: count ? [{ contentHtml: `<b>+${count}</b>` }] : [],
      };
    }),
  }));
}
