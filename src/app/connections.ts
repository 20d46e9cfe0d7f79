import { userRole } from '#core/accessTokenScopes';
import { keepHeartbeat } from '#core/heartbeat';
import { keepPersonalPush } from '#core/push/pushStream';
import { keepConfiguration } from '#core/rpc/bootstrap';
import { describeClient } from '#core/rpc/clientHeaders';
import { provideHeader } from '#core/rpc/headers';
import { appScope } from '#core/session';
import { localTimeZoneName } from '#platform/device';

/** From here on the app looks after its connections, and the service knows who asks. */
export async function startConnections(): Promise<void> {
  provideHeader('x-ruvo-user-role', () => userRole.value);
  await describeClient();
  keepConfiguration(appScope);
  keepPersonalPush(appScope);
  keepHeartbeat(appScope);
}

/** The browser takes long to load what it knows of times, so home doesn't wait for it. */
export function tellTimeZone(): void {
  const timeZone = localTimeZoneName();
  provideHeader('x-kesa-client-time-zone', () => timeZone);
}
