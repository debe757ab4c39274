import { existsSync } from 'node:fs';
import type { Socket } from 'node:net';
import { type ClientInterface, Message, type MessageBus, sessionBus } from 'dbus-next';

type Opened = MessageBus | null;

/** Opened with the first use; null where there is none, or when it has gone. */
const buses = new Map<'session' | 'system', Opened>();

/**
 * The library reaches paths and abstract names through a native add-on only; as a plain socket both work without. So
 * package.json puts an empty package in the place of the add-on, `usocket`.
 */
function plainSocket(address: string): string | null {
  const [, kind, encoded] = /^unix:(path|abstract)=([^,;]+)/.exec(address) ?? [];
  if (!encoded) return address;
  const path = decodeURIComponent(encoded);
  if (kind === 'abstract') return `unix:socket=\0${path}`;
  return existsSync(path) ? `unix:socket=${path}` : null;
}

/** Closes with the connection, which the bus itself doesn't tell. */
const streamOf = (bus: MessageBus) => (bus as unknown as { _connection: { stream: Socket } })._connection.stream;

function open(name: 'session' | 'system', findAddress: () => string | null): Opened {
  const known = buses.get(name);
  if (known !== undefined) return known;
  let bus: Opened = null;
  try {
    const busAddress = findAddress();
    bus = busAddress ? sessionBus({ busAddress }) : null;
    // A bus that has gone gives no answers, and that is all; without a listener the error would end the host.
    bus?.on('error', () => {});
    bus?.setMaxListeners(0);
    if (bus) streamOf(bus).once('close', () => buses.set(name, null));
  } catch {
    // An address that nobody can connect to is no bus.
  }
  buses.set(name, bus);
  return bus;
}

/** As this layer's library takes it; null where there is no session bus. */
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

const ANSWER_MS = 3000;

/** What the service answers; null when it refuses, is silent, or the connection goes away. */
function answerOf<Value>(bus: MessageBus, answer: Promise<Value>, longestMs = ANSWER_MS): Promise<Value | null> {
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
    answer.then(settle, giveUp);
  });
}

export interface ServiceCall {
  service: string;
  path: string;
  /** Given where its name differs from the service's. */
  interface?: string;
  method: string;
  signature?: string;
  values?: unknown[];
}

/** Calls a method without asking first what the service offers. Answers its values, or null. */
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
  return (await answerOf(bus, bus.call(message), longestMs))?.body ?? null;
}

/** Hears a service's signals, also when the service starts later than the application. */
export function followSignal(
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

/** Tells everybody who listens; false where nobody can. */
export function sendSignal(bus: Opened, ...signal: Parameters<typeof Message.newSignal>): boolean {
  try {
    bus?.send(Message.newSignal(...signal));
    return bus !== null;
  } catch {
    // The connection has just closed.
    return false;
  }
}

/** An interface of a service with all that it offers; null when the service isn't there, or is silent. */
export async function dbusInterface(
  bus: Opened,
  service: string,
  path: string,
  name: string,
): Promise<ClientInterface | null> {
  if (!bus) return null;
  return answerOf(
    bus,
    bus.getProxyObject(service, path).then((object) => object.getInterface(name)),
  );
}

/** Values travel in wrappers that name their type, sometimes in several. */
export function unwrapped(value: unknown): unknown {
  return value && typeof value === 'object' && 'value' in value ? unwrapped(value.value) : value;
}
