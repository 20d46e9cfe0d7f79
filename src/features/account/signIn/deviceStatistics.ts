import { appVersion } from '#core/version';
import { deviceMemoryMb, deviceModel, deviceSystem } from '#platform/device';
import { StatisticsPlatform } from '#proto/auth/auth_pb';

const platforms = {
  android: StatisticsPlatform.PLATFORM_ANDROID,
  ios: StatisticsPlatform.PLATFORM_IOS,
  web: StatisticsPlatform.PLATFORM_UNDEFINED,
};

/** What every sign-in and sign-up tells about the device. A browser that doesn't answer is not waited for. */
export async function deviceStatistics() {
  const late = new Promise<string>((resolve) => setTimeout(resolve, 10_000, ''));
  return {
    platform: platforms[deviceSystem()],
    appVersion,
    phoneModel: await Promise.race([deviceModel(), late]),
    phoneMem: deviceMemoryMb ?? 0,
  };
}
