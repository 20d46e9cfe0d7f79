import { App } from '#proto/app/app_pb';
import type { ConfigType, GetConfigResp } from '#proto/app/configuration_pb';
import { logWarn } from './log';
import { unaryCall } from './rpc';

const asked = new Map<ConfigType, Promise<GetConfigResp | undefined>>();

/** One section of what the service sets for all apps. It is asked for once; nothing comes back while the service doesn't answer. */
export function configurationOf(type: ConfigType): Promise<GetConfigResp | undefined> {
  const known = asked.get(type);
  if (known) return known;
  const answer = unaryCall(App.method.getConfig, { type }, { silent: true }).catch((error) => {
    asked.delete(type);
    logWarn('configuration', 'GetConfigReq error', error);
    return undefined;
  });
  asked.set(type, answer);
  return answer;
}
