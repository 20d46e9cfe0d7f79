import { useEffect, useState } from 'preact/hooks';
import { fileAddress } from '#core/files/files';
import { createScope, type Scope } from '#core/scope';
import { isOnDevice } from '../sending/uploads';

/** Where a file of a message can be had until the scope ends: on this device while it waits to be sent, else on the service. */
export const addressOf = async (source: string, scope: Scope): Promise<string> =>
  isOnDevice(source) ? ((await fileAddress(source, scope)) ?? '') : source;

/** The same for a view; empty until it is known. */
export function useFileAddress(source: string): string {
  const [local, setLocal] = useState('');
  useEffect(() => {
    if (!isOnDevice(source)) return undefined;
    const scope = createScope('file of a message');
    void addressOf(source, scope).then((address) => !scope.ended && setLocal(address));
    return () => scope.end();
  }, [source]);
  return isOnDevice(source) ? local : source;
}
