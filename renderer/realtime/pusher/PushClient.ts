import type { Channel, ChannelAuthorizationHandler, default as Library, Members } from 'pusher-js';

/** A channel of the push service. Presence channels know who else is in them. */
export type PushChannel = Pick<
  Channel,
  'name' | 'subscribed' | 'subscriptionPending' | 'bind' | 'bind_global' | 'unbind' | 'unbind_all' | 'trigger'
> & { members?: Pick<Members, 'count' | 'get' | 'members'> };

export interface PushClient {
  connection: Pick<Library['connection'], 'state' | 'socket_id' | 'bind' | 'unbind'>;
  subscribe(name: string): PushChannel;
  unsubscribe(name: string): void;
  disconnect(): void;
}

export interface StateChange {
  previous: string;
  current: string;
}

const OWN_SERVER = /^([a-z0-9.-]+):(\d{1,5})$/i;

/**
 * A cluster is a region of the push service. A company with a push server of its own, and the tests, name that as host
 * and port in its place.
 */
const ownServer = (cluster: string) => {
  const [, host, port] = OWN_SERVER.exec(cluster) ?? [];
  return host && port ? { wsHost: host, wssPort: Number(port) } : null;
};

export function pushServiceAddress(cluster: string): string {
  return `wss://${ownServer(cluster) ? cluster : `ws-${cluster}.pusher.com`}`;
}

let Pusher: typeof Library | undefined;

/** No page needs it before its first picture. It must be there before the first client. */
export async function loadPushLibrary(): Promise<void> {
  Pusher ??= (await import('pusher-js')).default;
}

/** Connects at once. Null when the library can't be used as it was bundled. */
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
  });
}

/**
 * Lets a lost connection be tried again at once, as the library does when the machine is back online. By itself it waits
 * longer after each attempt, up to a minute.
 */
export function wakePushClient(): void {
  Pusher?.Runtime.getNetwork().emit('online');
}

export function endPushClient(client: PushClient): void {
  client.disconnect();
  // The library would keep every connection that the page ever had, and with it all that hears of its events.
  if (Pusher) Pusher.instances.length = 0;
  Pusher?.Runtime.getNetwork().unbind();
}
