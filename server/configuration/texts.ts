import { I18n } from '#proto/i18n/i18n_pb';
import type { Router } from '#server/base/service';
import newerTexts from './newerTexts.json' with { type: 'json' };

/** By language and key: `{ "en": { "add": "Add" } }`. The version goes up with every correction. */
const texts: Record<string, Record<string, string>> = newerTexts.texts;
const version = BigInt(newerTexts.version);

/** Corrected texts reach the apps that are in use, without a release. */
export function routes(router: Router): void {
  router.rpc(I18n.method.getBundleData, (request) => ({
    version,
    unitData: request.version < version ? [{ fileId: 'app', bundle: Object.entries(texts).map(bundleOf) }] : [],
  }));
}

const bundleOf = ([locale, corrections]: [string, Record<string, string>]) => ({
  locale,
  kv: Object.entries(corrections).map(([key, value]) => ({ key, value })),
});
