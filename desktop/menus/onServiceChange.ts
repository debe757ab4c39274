import { dbusInterface, getSessionBus } from '../app/dbus';

const BUS = 'org.freedesktop.DBus';

/**
 * Calls `listener` when a service appears on the session bus or leaves it, for example because the desktop starts late.
 * Resolves when it is listening. Look for the service only then, so that no change is missed.
 */
export async function onServiceChange(name: string, listener: (isThere: boolean) => void): Promise<void> {
  const bus = await dbusInterface(getSessionBus(), BUS, '/org/freedesktop/DBus', BUS);
  bus?.on('NameOwnerChanged', (changed: string, _before: string, owner: string) => {
    if (changed === name) listener(owner !== '');
  });
  // The bus handles requests in order. After this response, it has registered the listener.
  await bus?.GetId?.();
}
