import type { Channel, ChannelAuthorizationHandler, default as Library, Members } from 'pusher-js';

/** A channel of the push service. Only presence channels have `members`. */
export type PushChannel = Pick<
  Channel,
  'name' | 'subscribed' | 'subscriptionPending' | 'bind' | 'bind_global' | 'unbind' | 'unbind_all' | 'trigger'
> & { members?: Pick<Members, 'count' | 'get' | 'members'> };

export interface PushClient {
  connection: Pick<Library['connection'], 'state' | 'socket_id' | 'bind' | 'unbind'>;
  subscribe(name: string): PushChannel;
  unsubscribe(name: string): void;
  connect(): void;
  disconnect(): void;
}

export interface StateChange {
  previous: string;
  current: string;
}

const OWN_SERVER = /^([a-z0-9.-]+):(\d{1,5})$/i;

/**
 * Returns the address of a company's own push server when `cluster` is a host and port. Null when `cluster` is a region
 * of the push service.
 */
const ownServer = (cluster: string) => {
  const [, host, port] = OWN_SERVER.exec(cluster) ?? [];
  return host && port ? { wsHost: host, wssPort: Number(port) } : null;
};

export function pushServiceAddress(cluster: string): string {
  return `wss://${ownServer(cluster) ? cluster : `ws-${cluster}.pusher.com`}`;
}

/**
 * Milliseconds after which a connection counts as lost if the push service doesn't respond. After a change of the
 * network, for example from Wi-Fi to cable, no messages arrive until then.
 */
const LONGEST_SILENCE_MS = 10_000;

let Pusher: typeof Library | undefined;

/**
 * Loads the push library separately, so that the page appears sooner. Must have finished before `createPushClient` is
 * called.
 */
export async function loadPushLibrary(): Promise<void> {
  Pusher ??= (await import('pusher-js')).default;
}

/** Creates a push client, which connects at once. Returns null if the push library wasn't loaded correctly. */
export function createPushClient(
  key: string,
  cluster: string,
  authorize: ChannelAuthorizationHandler,
): PushClient | null {
  if (typeof Pusher !== 'function') {
    console.error('[tarnisPusher] the push library has no constructor, only:', Object.keys(Pusher ?? {}));
    return null;
  }
  return new Pusher(key, {
    cluster,
    ...ownServer(cluster),
    channelAuthorization: { customHandler: authorize },
    enabledTransports: ['ws', 'wss'],
    pongTimeout: LONGEST_SILENCE_MS,
  });
}

/** Retries a lost connection at once. Otherwise, the library would wait longer after each attempt, up to a minute. */
export function wakePushClient(): void {
  Pusher?.Runtime.getNetwork().emit('online');
}

export function endPushClient(client: PushClient): void {
  client.disconnect();
  // Empties the push library's list of clients. Otherwise, old clients would stay in memory, together with their event
  // handlers.
  if (Pusher) Pusher.instances.length = 0;
  Pusher?.Runtime.getNetwork().unbind();
}
