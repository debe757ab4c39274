/*
 * Keeps the machine or its display awake through calls on the session bus, and gives each request
 * a number. Starting a request stores a promise under its number. The promise tries the candidate
 * services in order and resolves with the call that undoes the first success, or with null.
 * Stopping takes the promise by its number and sends that call.
 */
import { app } from './app';
import { callService, getSessionBus, type ServiceCall } from './dbus';

type Kind = 'prevent-app-suspension' | 'prevent-display-sleep';

interface Keeper {
  keep: ServiceCall;
  release: string;
}

const REASON = 'At work';
const SUSPENSION = 4;

/** Who can keep the machine awake, the first that answers does; it stops by itself when the application ends. */
function keepers(kind: Kind): Keeper[] {
  const name = app.getName();
  const plain = { method: 'Inhibit', signature: 'ss', values: [name, REASON] };
  if (kind === 'prevent-display-sleep') {
    const screensaver = { service: 'org.freedesktop.ScreenSaver', path: '/org/freedesktop/ScreenSaver' };
    return [{ keep: { ...screensaver, ...plain }, release: 'UnInhibit' }];
  }
  const session = { service: 'org.gnome.SessionManager', path: '/org/gnome/SessionManager' };
  const power = {
    service: 'org.freedesktop.PowerManagement',
    path: '/org/freedesktop/PowerManagement/Inhibit',
    interface: 'org.freedesktop.PowerManagement.Inhibit',
  };
  const sessionValues = { signature: 'susu', values: [name, 0, REASON, SUSPENSION] };
  return [
    { keep: { ...session, method: 'Inhibit', ...sessionValues }, release: 'Uninhibit' },
    { keep: { ...power, ...plain }, release: 'UnInhibit' },
  ];
}

/** Answers how to let the machine sleep again; null where nobody keeps it awake. */
async function keepAwake(kind: Kind): Promise<ServiceCall | null> {
  for (const { keep, release } of keepers(kind)) {
    const [cookie] = (await callService(getSessionBus(), keep)) ?? [];
    // The cookie has a meaning only for the service that issued it, so its service and path are
    // kept. A reply of [77] from the screensaver becomes a call of `UnInhibit` with the values
    // [77].
    if (cookie !== undefined) return { ...keep, method: release, signature: 'u', values: [cookie] };
  }
  return null;
}

const held = new Map<number, Promise<ServiceCall | null>>();
let lastId = 0;

export const powerSaveBlocker = {
  start(kind: Kind): number {
    lastId += 1;
    held.set(lastId, keepAwake(kind));
    return lastId;
  },
  stop(id: number): boolean {
    const release = held.get(id);
    // Waits for the pending answer, so that a stop right after the start still releases the hold.
    void release?.then((call) => call && callService(getSessionBus(), call));
    return held.delete(id);
  },
  isStarted: (id: number): boolean => held.has(id),
};
