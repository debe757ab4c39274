import { Variant } from 'dbus-next';
import { getSessionBus, sendSignal } from './dbus';

const LAUNCHER = 'com.canonical.Unity.LauncherEntry';

/** Shows a number on the app's icon, in docks that support it. Returns false when there is no session bus. */
export function showLauncherBadge(entry: string, count: number): boolean {
  const values = { count: new Variant('x', BigInt(count)), 'count-visible': new Variant('b', count > 0) };
  const update = [`application://${entry}.desktop`, values];
  return sendSignal(getSessionBus(), '/com/canonical/unity/launcherentry/1', LAUNCHER, 'Update', 'sa{sv}', update);
}
