/*
 * Answers the app's questions about its setup: sections, keyed values, announcements, updates,
 * report reasons, banners and places for pictures. The handlers mostly pick the caller's language
 * from the request and leave the content to the neighbouring modules. Nothing is stored here.
 */
import { App } from '#proto/app/app_pb';
import { ConfigType } from '#proto/app/configuration_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { Base } from '#proto/vemo/base/base_pb';
import { outsideClientIds } from '#server/account/outsideAccounts';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { uploadPlace } from '#server/files/uploads';
import { bannerKindsAt } from '#server/room/worldBanners';
import { webPagesPath } from '#server/web/pages';
import { activitiesIn } from './activities';
import { ANNOUNCEMENTS, announcementsIn, isAnnounced } from './announcements';
import { appConfigurationIn, reportReasons } from './appConfiguration';
import { bannersOf } from './banners';
import { named } from './names';
import { updateFor } from './release';

export function routes(router: Router, service: Service) {
  router.rpc(App.method.getConfig, ({ type }, context) => {
    const sections = appConfigurationIn(languageOf(context));
    // Each section carries a differently named field, so merging them at the top level loses none.
    // A section that isn't configured gives an empty answer rather than an error.
    if (type === ConfigType.ALL) return Object.assign({}, ...Object.values(sections));
    return type === ConfigType.TYPE_UNDEFINED ? {} : (sections[type] ?? {});
  });
  // Nobody here evaluates what people do in the app, so it isn't kept either.
  router.rpc(Base.method.actionLog, () => ({}));
  router.rpc(App.method.getAppConfigure, ({ keys }, context) => {
    const language = languageOf(context);
    const known: Record<string, unknown> = {
      OUTSIDE_ACCOUNTS: outsideClientIds,
      WEB_PAGES: [webPagesPath],
      ...activitiesIn(language, service.now()),
    };
    // Checking own properties keeps a key such as "toString" from matching what every object
    // inherits. Unknown keys are simply absent from the answer.
    const wanted = keys.filter((key) => Object.hasOwn(known, key));
    const config: Record<string, Uint8Array> = Object.fromEntries(wanted.map((key) => [key, Buffer.from(JSON.stringify(known[key]))]));
    // Kept apart from the known values because it is already protobuf bytes, while those are sent
    // as JSON text.
    if (keys.includes(ANNOUNCEMENTS)) config[ANNOUNCEMENTS] = announcementsIn(language, service.now());
    return { config };
  });
  // Map keys are text, so for the ids 1 and 7 the answer is "1": true and "7": false.
  router.rpc(App.method.checkOpenScreenAds, ({ adIds }) => ({
    isValidMap: Object.fromEntries(adIds.map((id) => [`${id}`, isAnnounced(id)])),
  }));
  router.rpc(App.method.checkForUpdates, (_request, context) =>
    updateFor(context.requestHeader.get('x-kesa-client-version') ?? '', languageOf(context)),
  );
  router.rpc(App.method.getUniformConf, () => ({ flowBannerConf: bannerKindsAt(service.now()) }));
  router.rpc(App.method.getReportCatelogs, (_request, context) => ({
    catelogs: Object.entries(reportReasons).map(([catelog, name]) => ({ catelog, name: named(name, languageOf(context)) })),
  }));

  // At most nine places for one request; further types are dropped without an error.
  router.rpc(App.method.uploadImage, ({ fileType }, context) => ({
    urls: fileType.slice(0, 9).map((type) => uploadPlace(service, callerOf(context), 'image', type)),
  }));

  // A scene without banners still gets an entry, with an empty list.
  router.rpc(TopicChannel.method.getBanners, ({ scenes }, context) => ({
    bannerList: Object.fromEntries(scenes.map((scene) => [scene, { banners: bannersOf(scene, languageOf(context)) }])),
  }));
}
