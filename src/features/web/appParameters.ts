import { currentUserId } from '#core/session';
import { appVersion, packageId } from '#core/version';
import { myUserInfo } from '#features/account';
import { currentLanguage } from '#l10n';
import { deviceId } from '#platform/device';

/**
 * The address with what pages need to greet somebody in their language. Who it is and on which device, only pages learn
 * that the service trusts. What an address says itself, stays.
 */
export function withAppParameters(address: string, isTrusted: boolean): string {
  const url = new URL(address);
  const more = new URLSearchParams(Object.entries(given(isTrusted)).filter(([name, value]) => value && !url.searchParams.has(name)));
  // Added to the text as it is: written anew, a signed query could lose its meaning.
  url.search += `${url.search ? '&' : '?'}${more}`;
  return url.href;
}

/** A page that passes itself on does so without what the app has told it of the person and their device. */
export function withoutAppParameters(link: string, page: string): string {
  const [shared, own] = [new URL(link), new URL(page)];
  if (shared.origin !== own.origin || shared.pathname !== own.pathname) return link;
  for (const name of Object.keys(given(true))) if (!own.searchParams.has(name)) shared.searchParams.delete(name);
  return shared.href;
}

function given(isTrusted: boolean): Record<string, string> {
  const uid = currentUserId.peek();
  return {
    ...(uid > 0n && isTrusted && { uid: String(uid), device_id: deviceId() }),
    lang: currentLanguage.peek(),
    ...(uid > 0n && { country: myUserInfo.peek()?.country ?? '' }),
    hairHeight: '0.0', // pages begin below what covers the top of the screen
    version: appVersion,
    package_id: packageId,
    in_ombrel_app: '1',
  };
}
