import { existsSync } from 'node:fs';
import type { Socket } from 'node:net';
import { type ClientInterface, Message, type MessageBus, sessionBus } from 'dbus-next';

type Opened = MessageBus | null;

/**
 * The opened connections to the session bus and the system bus. Null when the computer has no such bus, or when the
 * connection has closed.
 */
const buses = new Map<'session' | 'system', Opened>();

/**
 * Rewrites a D-Bus address so that the library uses a normal socket. Otherwise, it would look for the native add-on
 * `usocket`, which isn't included.
 */
function plainSocket(address: string): string | null {
  const [, kind, encoded] = /^unix:(path|abstract)=([^,;]+)/.exec(address) ?? [];
  if (!encoded) return address;
  const path = decodeURIComponent(encoded);
  if (kind === 'abstract') return `unix:socket=\0${path}`;
  return existsSync(path) ? `unix:socket=${path}` : null;
}

/** Returns the stream of a bus connection. Only the stream emits an event when the connection closes. */
const streamOf = (bus: MessageBus) => (bus as unknown as { _connection: { stream: Socket } })._connection.stream;

function open(name: 'session' | 'system', findAddress: () => string | null): Opened {
  const known = buses.get(name);
  if (known !== undefined) return known;
  let bus: Opened = null;
  try {
    const busAddress = findAddress();
    bus = busAddress ? sessionBus({ busAddress }) : null;
    // Without a listener, a connection error would crash the host. The error can be ignored, because calls on a closed
    // bus return null.
    bus?.on('error', () => {});
    bus?.setMaxListeners(0);
    if (bus) streamOf(bus).once('close', () => buses.set(name, null));
  } catch {
    // An invalid address is treated as if there were no bus.
  }
  buses.set(name, bus);
  return bus;
}

/** Returns the address in the form that the D-Bus library takes. Null when there is no session bus. */
export function sessionBusAddress(): string | null {
  const { DBUS_SESSION_BUS_ADDRESS, XDG_RUNTIME_DIR } = process.env;
  return plainSocket(DBUS_SESSION_BUS_ADDRESS || `unix:path=${XDG_RUNTIME_DIR || '/nowhere'}/bus`);
}

export function getSessionBus(): Opened {
  return open('session', sessionBusAddress);
}

export function getSystemBus(): Opened {
  const address = process.env.DBUS_SYSTEM_BUS_ADDRESS || 'unix:path=/run/dbus/system_bus_socket';
  return open('system', () => plainSocket(address));
}

const RESPONSE_TIMEOUT_MS = 3000;

/** Returns the response of a service. Null after an error, a timeout or a closed connection. */
function responseOf<Value>(
  bus: MessageBus,
  response: Promise<Value>,
  longestMs = RESPONSE_TIMEOUT_MS,
): Promise<Value | null> {
  return new Promise((resolve) => {
    const stream = streamOf(bus);
    const settle = (value: Value | null) => {
      clearTimeout(timer);
      stream.off('close', giveUp);
      resolve(value);
    };
    const giveUp = () => settle(null);
    const timer = setTimeout(giveUp, longestMs);
    stream.once('close', giveUp);
    response.then(settle, giveUp);
  });
}

export interface ServiceCall {
  service: string;
  path: string;
  /** Needed only if the interface and the service have different names. */
  interface?: string;
  method: string;
  signature?: string;
  values?: unknown[];
}

/**
 * Calls a method of a D-Bus service and returns the values of the response. Null after an error. Faster than
 * `dbusInterface`, which first requests the list of methods.
 */
export async function callService(bus: Opened, call: ServiceCall, longestMs?: number): Promise<unknown[] | null> {
  if (!bus) return null;
  const message = new Message({
    destination: call.service,
    path: call.path,
    interface: call.interface ?? call.service,
    member: call.method,
    signature: call.signature ?? '',
    body: call.values ?? [],
  });
  return (await responseOf(bus, bus.call(message), longestMs))?.body ?? null;
}

/** Calls a function whenever a service sends a signal. The service doesn't have to be running yet. */
export function listenToSignal(
  bus: Opened,
  signal: { service: string; interface: string; member: string },
  listener: (...values: unknown[]) => void,
): void {
  if (!bus) return;
  bus.on('message', (message) => {
    if (message.interface === signal.interface && message.member === signal.member) listener(...message.body);
  });
  const rule = `type='signal',sender='${signal.service}',interface='${signal.interface}',member='${signal.member}'`;
  const daemon = { service: 'org.freedesktop.DBus', path: '/org/freedesktop/DBus' };
  void callService(bus, { ...daemon, method: 'AddMatch', signature: 's', values: [rule] });
}

/** Sends a signal to all listeners on the bus. Returns false when there is no bus. */
export function sendSignal(bus: Opened, ...signal: Parameters<typeof Message.newSignal>): boolean {
  try {
    bus?.send(Message.newSignal(...signal));
    return bus !== null;
  } catch {
    // The connection has just closed, so the signal can't be sent.
    return false;
  }
}

/**
 * Returns an interface of a service with its methods. Null when the service is missing or doesn't respond.
 *
 * The library reads the methods from XML that the service sends. `package.json` overrides the library's old version of
 * `xml2js`, in which such XML can replace the prototype of an object.
 */
export async function dbusInterface(
  bus: Opened,
  service: string,
  path: string,
  name: string,
): Promise<ClientInterface | null> {
  if (!bus) return null;
  return responseOf(
    bus,
    bus.getProxyObject(service, path).then((object) => object.getInterface(name)),
  );
}

/** Returns the plain value. D-Bus wraps values in objects called variants, which can be nested. */
export function unwrapped(value: unknown): unknown {
  return value && typeof value === 'object' && 'value' in value ? unwrapped(value.value) : value;
}
