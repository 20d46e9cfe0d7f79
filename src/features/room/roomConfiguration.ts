import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { App } from '#proto/app/app_pb';
import { type ChannelConfig, ConfigType, type GetConfigResp, type UserGuideConfig } from '#proto/app/configuration_pb';

const asked = new Map<ConfigType, Promise<GetConfigResp | undefined>>();

/** It is asked once; nothing comes back while the service doesn't answer. */
function configurationOf(type: ConfigType): Promise<GetConfigResp | undefined> {
  const known = asked.get(type);
  if (known) return known;
  const answer = unaryCall(App.method.getConfig, { type }, { silent: true }).catch((error) => {
    asked.delete(type);
    logWarn('channel_live_manager', 'GetConfigReq error', error);
    return undefined;
  });
  asked.set(type, answer);
  return answer;
}

/** What the service sets for all rooms. */
export const roomConfiguration = async (): Promise<ChannelConfig | undefined> => (await configurationOf(ConfigType.CHANNEL))?.channelConfig;

/** When and how often it wishes people to be guided. */
export const guideConfiguration = async (): Promise<UserGuideConfig | undefined> =>
  (await configurationOf(ConfigType.USER_GUIDE))?.userGuideConfig;
