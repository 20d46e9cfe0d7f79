import { ConfigType } from '#proto/app/configuration_pb';
import { configurationOf } from './appConfiguration';
import { logInfo } from './log';
import { firstTabKey } from './pages/home';
import { deviceTiers } from './performance';
import { preferenceStore } from './store/settings';

/** Asks for the settings that hold for a whole run: the device tiers, and the tab that the app opens on from its next start on. */
export async function getMainTabPosition(): Promise<void> {
  const answer = await configurationOf(ConfigType.ONCE);
  if (!answer) return;
  const { onceConfig } = answer;
  const tiers = onceConfig?.performance?.androidTiers ?? [];
  if (tiers.length > 0) deviceTiers.value = tiers;
  const position = onceConfig?.mainTabPosition ?? 0;
  logInfo('performance', `getMainTabPosition resp ${position}, ${tiers.length} device tiers`);
  preferenceStore.set(firstTabKey, position || undefined);
}
