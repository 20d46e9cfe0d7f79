import { TRACE } from '#core/sharedLinks';
import { appVersion } from '#core/version';
import { cookieOf, deviceMemoryMb, deviceModel, deviceSystem, systemVersion } from '#platform/device';
import { StatisticsPlatform } from '#proto/auth/auth_pb';

const platforms = {
  android: StatisticsPlatform.PLATFORM_ANDROID,
  ios: StatisticsPlatform.PLATFORM_IOS,
  web: StatisticsPlatform.PLATFORM_UNDEFINED,
};

/** What every sign-in and sign-up tells about the device. A browser that doesn't answer is not waited for. */
export async function deviceStatistics() {
  const late = new Promise<string>((resolve) => setTimeout(resolve, 10_000, ''));
  const [phoneModel, osVersion] = await Promise.all([deviceModel(), systemVersion()].map((told) => Promise.race([told, late])));
  return {
    platform: platforms[deviceSystem()],
    appVersion,
    phoneModel,
    osVersion,
    shareTrace: cookieOf(TRACE),
    phoneMem: deviceMemoryMb ?? 0,
  };
}
