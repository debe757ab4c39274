import { Worker } from 'node:worker_threads';
import type * as DBus from 'dbus-next';
import { sessionBusAddress } from './dbus';

const KEY_BYTES = 32;
/** The person may have to unlock the keyring first. */
const LONGEST_WAIT_MS = 60_000;

interface KeyRequest {
  busAddress: string;
  application: string;
  /** Kept when the keyring has no key of the application yet. */
  newKey: string;
}

/** Runs in a thread of its own, and so uses nothing but what it is given. */
async function askKeyring(dbus: typeof DBus, { busAddress, application, newKey }: KeyRequest): Promise<string> {
  const bus = dbus.sessionBus({ busAddress });
  bus.on('error', () => {});
  const ask = async (destination: string, path: string, name: string, signature: string, ...body: unknown[]) => {
    const [iface, member] = [name.slice(0, name.lastIndexOf('.')), name.slice(name.lastIndexOf('.') + 1)];
    const message = new dbus.Message({ destination, path, interface: iface, member, signature, body });
    return (await bus.call(message))?.body ?? [];
  };
  const keyring = (path: string, name: string, signature: string, ...body: unknown[]) =>
    ask('org.freedesktop.secrets', path, `org.freedesktop.Secret.${name}`, signature, ...body);

  /** Some steps need the person's word; the keyring then names a question to put. */
  const confirm = async (question: string): Promise<string> => {
    if (question === '/') return '/';
    const rule = `type='signal',member='Completed',path='${question}'`;
    await ask('org.freedesktop.DBus', '/org/freedesktop/DBus', 'org.freedesktop.DBus.AddMatch', 's', rule);
    const answered = new Promise<unknown[]>((resolve) => {
      bus.on('message', ({ path, member, body }) => path === question && member === 'Completed' && resolve(body));
    });
    await keyring(question, 'Prompt.Prompt', 's', '');
    const [isDismissed, result] = (await answered) as [boolean, { value: string }];
    if (isDismissed) throw new Error('The keyring stays locked.');
    return result.value;
  };
  const unlock = async (path: string) => confirm((await keyring(service, 'Service.Unlock', 'ao', [path]))[1]);

  const service = '/org/freedesktop/secrets';
  const attributes = { application, purpose: 'safe-storage' };
  const [, session] = await keyring(service, 'Service.OpenSession', 'sv', 'plain', new dbus.Variant('s', ''));
  const [[open], [locked]] = await keyring(service, 'Service.SearchItems', 'a{ss}', attributes);
  if (!open && locked) await unlock(locked);
  let item = open ?? locked;
  if (!item) {
    const [collection] = await keyring(service, 'Service.ReadAlias', 's', 'default');
    await unlock(collection);
    const properties = {
      'org.freedesktop.Secret.Item.Label': new dbus.Variant('s', application),
      'org.freedesktop.Secret.Item.Attributes': new dbus.Variant('a{ss}', attributes),
    };
    const secret = [session, Buffer.alloc(0), Buffer.from(newKey), 'text/plain'];
    const created = await keyring(collection, 'Collection.CreateItem', 'a{sv}(oayays)b', properties, secret, false);
    item = created[0] === '/' ? await confirm(created[1]) : created[0];
  }
  const [[, , key]] = await keyring(item, 'Item.GetSecret', 'o', session);
  return Buffer.from(key).toString();
}

const thread = `
const { workerData } = require('node:worker_threads');
const dbus = require('node:module').createRequire(workerData.module)('dbus-next');
const state = new Int32Array(workerData.shared, 0, 1);
(${askKeyring})(dbus, workerData)
  .then((key) => Buffer.from(workerData.shared, 4).write(key, 'base64'), () => 0)
  .then((length) => {
    Atomics.store(state, 0, length || -1);
    Atomics.notify(state, 0);
    process.exit();
  });
`;

/**
 * The application's own key in the person's keyring, made with the first use; null where there is no keyring or it stays
 * locked. Waits for the answer, as everything that is kept under the key is read and written at once.
 */
export function keyringKey(application: string, newKey: Buffer): Buffer | null {
  const busAddress = sessionBusAddress();
  if (!busAddress) return null;
  const shared = new SharedArrayBuffer(4 + KEY_BYTES);
  const request: KeyRequest = { busAddress, application, newKey: newKey.toString('base64') };
  new Worker(thread, { eval: true, workerData: { ...request, module: import.meta.url, shared } }).unref();
  const state = new Int32Array(shared, 0, 1);
  Atomics.wait(state, 0, 0, LONGEST_WAIT_MS);
  return state[0] === KEY_BYTES ? Buffer.from(new Uint8Array(shared.slice(4))) : null;
}
