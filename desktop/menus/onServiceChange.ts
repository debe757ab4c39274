import { dbusInterface, getSessionBus } from '../app/dbus';

const BUS = 'org.freedesktop.DBus';

/**
 * Hears of a service that comes onto the session bus or leaves it, as when a desktop starts late or restarts a part.
 * Whoever looks for the service once this is done misses no change.
 */
export async function onServiceChange(name: string, listener: (isThere: boolean) => void): Promise<void> {
  const bus = await dbusInterface(getSessionBus(), BUS, '/org/freedesktop/DBus', BUS);
  bus?.on('NameOwnerChanged', (changed: string, _before: string, owner: string) => {
    if (changed === name) listener(owner !== '');
  });
  // The bus takes requests in order: with this answer it has taken the one for the signal as well.
  await bus?.GetId?.();
}
