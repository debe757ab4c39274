import { dbusInterface, getSessionBus } from '../app/dbus';

const BUS = 'org.freedesktop.DBus';

/**
 * Calls `listener` when a D-Bus service starts or ends. Look for the service only after the returned promise has
 * resolved. Otherwise, the service could start in between without being noticed.
 */
export async function onServiceChange(name: string, listener: (isThere: boolean) => void): Promise<void> {
  const bus = await dbusInterface(getSessionBus(), BUS, '/org/freedesktop/DBus', BUS);
  bus?.on('NameOwnerChanged', (changed: string, _before: string, owner: string) => {
    if (changed === name) listener(owner !== '');
  });
  // The bus handles requests in order. So when it responds to `GetId`, the listener above is already registered.
  await bus?.GetId?.();
}
