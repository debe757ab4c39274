import Pusher from 'pusher-js';
import { vi } from 'vitest';
import { loadPushLibrary } from './PushClient';

await loadPushLibrary();

interface ClientEvent {
  channel: string;
  event: string;
  data: Record<string, unknown>;
  at: number;
}

type Data = Record<string, unknown>;

/** Simulates the push service in tests. Only the WebSocket is replaced, so the real push library runs too. */
export function createTestPushService() {
  let sockets: { onmessage?: (message: { data: string }) => void; onclose?: (event: object) => void }[] = [];
  const members = new Map<string, Data>();
  const refusals = new Map<string, Data>();
  const service = {
    isReachable: true,
    /** True when the service no longer responds, although the connections still seem open. */
    isSilent: false,
    addresses: [] as string[],
    /** Channels in the order of their subscriptions. A channel that was subscribed twice appears twice. */
    subscriptions: [] as string[],
    subscribedAt: [] as number[],
    left: [] as string[],
    clientEvents: [] as ClientEvent[],
    /** Sets the other members of a presence channel. */
    setMembers: (channel: string, ids: readonly number[]) =>
      members.set(channel, Object.fromEntries(ids.map((id) => [id, { name: `Person ${id}` }]))),
    refuse: (channel: string, error: Data) => refusals.set(channel, error),
    accept: (channel: string) => refusals.delete(channel),
    emit(channel: string, event: string, data: unknown = {}) {
      for (const socket of sockets) socket.onmessage?.({ data: JSON.stringify({ event, channel, data }) });
    },
    /** Closes all connections. The client reconnects by itself as soon as the service can be reached. */
    drop() {
      const dropped = sockets;
      sockets = [];
      for (const socket of dropped) socket.onclose?.({ code: 1006, wasClean: false });
    },
  };

  function subscribe(channel: string): void {
    service.subscriptions.push(channel);
    service.subscribedAt.push(Date.now());
    const refusal = refusals.get(channel);
    if (refusal) {
      service.emit(channel, 'pusher:subscription_error', refusal);
      return;
    }
    const hash = { 7: { name: 'Ann' }, ...members.get(channel) };
    const presence = { count: Object.keys(hash).length, ids: Object.keys(hash), hash };
    service.emit(
      channel,
      'pusher_internal:subscription_succeeded',
      channel.startsWith('presence-') ? { presence } : {},
    );
  }

  function receive(text: string): void {
    if (service.isSilent) return;
    const { event, channel, data } = JSON.parse(text);
    if (event === 'pusher:subscribe') subscribe(data.channel);
    else if (event === 'pusher:ping') service.emit('', 'pusher:pong');
    else if (event === 'pusher:unsubscribe') service.left.push(data.channel);
    else if (event.startsWith('client-')) service.clientEvents.push({ channel, event, data, at: Date.now() });
  }

  vi.spyOn(Pusher.Runtime, 'createWebSocket').mockImplementation((address: string) => {
    service.addresses.push(address);
    const socket = {
      send: receive,
      close: () => {},
      onopen: () => {},
      onmessage: (_message: unknown) => {},
      onclose: (_event: object) => {},
    };
    setTimeout(() => {
      if (!service.isReachable) {
        socket.onclose({ code: 1006, wasClean: false });
        return;
      }
      sockets.push(socket);
      socket.onopen();
      const data = { socket_id: `1.${service.addresses.length}`, activity_timeout: 120 };
      socket.onmessage({ data: JSON.stringify({ event: 'pusher:connection_established', data }) });
    }, 1);
    return socket;
  });
  return service;
}
