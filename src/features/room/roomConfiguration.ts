import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { App } from '#proto/app/app_pb';
import { type ChannelConfig, ConfigType } from '#proto/app/configuration_pb';

let asked: Promise<ChannelConfig | undefined> | undefined;

/** What the service sets for all rooms. It is asked once; nothing comes back while it doesn't answer. */
export function roomConfiguration(): Promise<ChannelConfig | undefined> {
  asked ??= unaryCall(App.method.getConfig, { type: ConfigType.CHANNEL }, { silent: true }).then(
    ({ channelConfig }) => channelConfig,
    (error) => {
      asked = undefined;
      logWarn('channel_live_manager', 'GetConfigReq error', error);
      return undefined;
    },
  );
  return asked;
}
