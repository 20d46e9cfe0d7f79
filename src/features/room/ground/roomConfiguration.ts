import { configurationOf } from '#core/appConfiguration';
import { type ChannelConfig, ConfigType, type UserGuideConfig } from '#proto/app/configuration_pb';

/** What the service sets for all rooms. */
export const roomConfiguration = async (): Promise<ChannelConfig | undefined> => (await configurationOf(ConfigType.CHANNEL))?.channelConfig;

/** When and how often it wishes people to be guided. */
export const guideConfiguration = async (): Promise<UserGuideConfig | undefined> =>
  (await configurationOf(ConfigType.USER_GUIDE))?.userGuideConfig;

/** Which film explains the voice ball: one of the service's own, or the address of a video. */
export const ballVideo = async (): Promise<string | undefined> => (await configurationOf(ConfigType.ONCE))?.onceConfig?.voiceBallVideoUrl;
