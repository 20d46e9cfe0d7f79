/*
 * Registers header values that stay the same while the app runs, through the provider table that
 * is read for each outgoing call. The values are worked out once here, so a later change of the
 * device data shows only after another run.
 */
import { create, toBinary } from '@bufbuild/protobuf';
import { base64Encode } from '@bufbuild/protobuf/wire';
import { appVersion, packageId } from '#core/version';
import { deviceId, deviceModel, deviceSystem, userAgent } from '#platform/device';
import { ClientInfoSchema } from '#proto/core/client_pb';
import { provideHeader, type RequestHeader } from './headers';

/** From now on every call describes this app and this device. */
export async function describeClient(): Promise<void> {
  const client = create(ClientInfoSchema, {
    version: appVersion,
    os: deviceSystem(),
    bundleId: 'vemo',
    deviceId: deviceId(),
    packageId,
  });
  const headers: Partial<Record<RequestHeader, string>> = {
    'x-kesa-client-os': client.os,
    'x-kesa-ios-idfa': '',
    'x-kesa-gps-adid': '',
    'x-kesa-client-build': String(client.build),
    'x-kesa-client-bundle-info': base64Encode(toBinary(ClientInfoSchema, client)),
    'x-kesa-client-bundle-id': client.bundleId,
    'x-kesa-package-id': client.packageId,
    'x-kesa-client-channel': 'unknown',
    'x-kesa-client-supported_abis': '',
  };
  if (userAgent) headers['x-kesa-client-ua'] = userAgent;
  for (const [name, value] of Object.entries(headers)) provideHeader(name as RequestHeader, () => value);

  // The headers above are registered before this first wait, so calls that leave during the
  // look-up already carry them, and a failed look-up costs only the model.
  const model = await deviceModel();
  provideHeader('x-ruvo-device-model', () => model);
}
