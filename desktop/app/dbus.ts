import { type ClientInterface, type MessageBus, sessionBus, systemBus } from 'dbus-next';

type Opened = MessageBus | null;

/** A machine without a desktop has no bus, and a bus can go away: neither may end the host. */
function open(connect: () => MessageBus): Opened {
  try {
    const bus = connect();
    bus.on('error', () => {});
    return bus;
  } catch {
    return null;
  }
}

let session: Opened | undefined;
let system: Opened | undefined;

export function getSessionBus(): Opened {
  session ??= process.env.DBUS_SESSION_BUS_ADDRESS ? open(sessionBus) : null;
  return session;
}

export function getSystemBus(): Opened {
  system ??= open(systemBus);
  return system;
}

const ANSWER_MS = 3000;

/** An interface of a service; null when the service isn't there, or is silent. */
export async function dbusInterface(
  bus: Opened,
  service: string,
  path: string,
  name: string,
): Promise<ClientInterface | null> {
  if (!bus) return null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), ANSWER_MS);
    timer.unref();
  });
  const found = bus.getProxyObject(service, path).then(
    (object) => object.getInterface(name),
    () => null,
  );
  const answer = await Promise.race([found, late]).catch(() => null);
  clearTimeout(timer);
  return answer;
}
