import { dbusInterface, getSessionBus } from '../app/dbus';

const BUS = 'org.freedesktop.DBus';

/**
 * Calls `listener` when a service appears on the session bus or leaves it, for example because the desktop starts late.
 * Wait for the returned promise before you look for the service. Otherwise, a change in between would be missed.
 */
export async function onServiceChange(name: string, listener: (isThere: boolean) => void): Promise<void> {
  const bus = await dbusInterface(getSessionBus(), BUS, '/org/freedesktop/DBus', BUS);
  bus?.on('NameOwnerChanged', (changed: string, _before: string, owner: string) => {
    if (changed === name) listener(owner !== '');
  });
  // The bus handles requests in order. When it has responded to `GetId`, it has registered the listener.
  await bus?.GetId?.();
}
