import { App } from '#proto/app/app_pb';
import { ConfigType } from '#proto/app/configuration_pb';
import { logInfo } from './log';
import { deviceTiers } from './performance';
import { unaryCall } from './rpc';

/** Asks for the settings that hold for a whole run: takes over the device tiers, and gives the tab that the app starts with. */
export async function getMainTabPosition(): Promise<number> {
  const { onceConfig } = await unaryCall(App.method.getConfig, { type: ConfigType.ONCE }, { silent: true });
  const tiers = onceConfig?.performance?.androidTiers ?? [];
  if (tiers.length > 0) deviceTiers.value = tiers;
  const position = onceConfig?.mainTabPosition ?? 0;
  logInfo('performance', `getMainTabPosition resp ${position}, ${tiers.length} device tiers`);
  return position;
}
