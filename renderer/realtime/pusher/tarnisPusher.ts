import { authorizer, cancelBatches, signsOffInBatches } from './channelAuthorizer';
import { leaveChannel } from './channelRegistry';
import {
  hasAskedForRoom,
  resetInbox,
  subscribeBusinessSettings,
  subscribeInbox,
  subscribeRoom,
  unsubscribeRoom,
} from './chatChannels';
import { broadcastPresenceState, triggerDelivered, triggerRead, triggerTyping } from './clientEvents';
import { dispatchRealtime } from './dispatchRealtime';
import { resetIdleAnnouncements } from './idleAnnouncements';
import {
  subscribeAiNotepadInbox,
  subscribeMeeting,
  unsubscribeAiNotepadInbox,
  unsubscribeMeeting,
} from './notepadChannels';
import {
  createPushClient,
  endPushClient,
  type PushClient,
  pushServiceAddress,
  type StateChange,
  wakePushClient,
} from './PushClient';
import {
  forgetUnavailableRooms,
  getPresenceRoomIds,
  getPresenceUnavailableRoomIds,
  subscribePresence,
  unsubscribePresence,
} from './presenceChannels';
import { cancelRetries, scheduleResync } from './pusherRetries';
import { forgetDeferred, inboxSlots, type PushContext, pusherState } from './pusherState';
import { subscribeRecorderInbox, unsubscribeRecorderInbox } from './recorderChannels';

const CLUSTER_KEY = 'last_pusher_cluster';
const DEFAULT_CLUSTER = 'mt1';

/**
 * True after the page's first connection. After each later connection, data is loaded again, because events may have
 * been missed.
 */
let wasConnected = false;

function rememberCluster(cluster: string): void {
  try {
    localStorage.setItem(CLUSTER_KEY, cluster);
  } catch {
    // This error is ignored. The reachability check then uses the cluster that was stored before, or else the default.
  }
}

function lastCluster(): string {
  try {
    return localStorage.getItem(CLUSTER_KEY) || DEFAULT_CLUSTER;
  } catch {
    return DEFAULT_CLUSTER;
  }
}

function watchConnection({ connection }: PushClient): void {
  connection.bind('state_change', ({ current }: StateChange) => {
    if (!current) return;
    dispatchRealtime('connectionStateChanged', current);
    if (current !== 'connected') return;
    if (wasConnected) scheduleResync();
    wasConnected = true;
  });
  if (connection.state) dispatchRealtime('connectionStateChanged', connection.state);
}

function drainDeferredSubscriptions(): void {
  const { inboxes, rooms, presenceRooms } = pusherState.deferred;
  forgetDeferred();
  for (const slot of inboxSlots) inboxes[slot]?.subscribe();
  for (const room of rooms) subscribeRoom(room);
  for (const room of presenceRooms) subscribePresence(room);
}

type InitOptions = Omit<PushContext, 'key' | 'cluster' | 'batchAuth'> & {
  key?: string | null;
  /** A region of the push service, or "host:port" of another push server. */
  cluster?: string | null;
  batchAuth?: unknown;
};

/**
 * Connects once for each sign-in. Later calls update the user and the settings, and subscribe channels that were
 * waiting for them.
 */
function init({ key, cluster, batchAuth, ...person }: InitOptions): PushClient | null {
  if (!key) return null;
  const region = cluster || DEFAULT_CLUSTER;
  pusherState.context = { ...person, key, cluster: region, batchAuth: batchAuth === true };
  rememberCluster(region);
  if (!pusherState.client) {
    pusherState.client = createPushClient(key, region, authorizer);
    if (!pusherState.client) return null;
    watchConnection(pusherState.client);
  }
  drainDeferredSubscriptions();
  return pusherState.client;
}

function waitForConnected(timeoutMs = 4000): Promise<boolean> {
  const connection = pusherState.client?.connection;
  if (!connection || connection.state === 'connected') return Promise.resolve(Boolean(connection));
  return new Promise((resolve) => {
    const settle = () => {
      clearTimeout(timer);
      connection.unbind('state_change', onChange);
      resolve(connection.state === 'connected');
    };
    const onChange = ({ current }: StateChange) => {
      if (current === 'connected') settle();
    };
    const timer = setTimeout(settle, timeoutMs);
    connection.bind('state_change', onChange);
  });
}

/**
 * Resolves to true when the push service can be reached. Before the sign-in, this is tested with a separate connection.
 */
function checkReachability(timeoutMs = 5000): Promise<boolean> {
  if (pusherState.client) return waitForConnected(timeoutMs);
  return new Promise((resolve) => {
    let socket: WebSocket | undefined;
    const settle = (isReachable: boolean) => {
      clearTimeout(timer);
      socket?.close();
      resolve(isReachable);
    };
    const timer = setTimeout(() => settle(false), timeoutMs);
    try {
      const address = pushServiceAddress(lastCluster());
      socket = new WebSocket(`${address}/app/connectivity-probe?protocol=7&client=js&version=8.0`);
      socket.onopen = () => settle(true);
      socket.onerror = () => settle(false);
    } catch {
      settle(false);
    }
  });
}

function disconnect(): void {
  const { client, channels } = pusherState;
  // Disconnects first. Otherwise, leaving each channel would send a message to the push service.
  if (client) endPushClient(client);
  for (const name of channels.keys()) leaveChannel(name);
  cancelBatches();
  forgetDeferred();
  resetIdleAnnouncements();
  forgetUnavailableRooms();
  cancelRetries();
  resetInbox();
  pusherState.client = null;
  pusherState.context = null;
}

/**
 * Replaces the connection after the computer has slept. Meanwhile, the push service has probably closed the old one.
 * The push library can take two minutes to notice this, and no messages would arrive until then.
 */
function reconnect(): void {
  pusherState.client?.disconnect();
  pusherState.client?.connect();
}

/** The page's only push connection. All events from the tenant arrive through it. */
export const tarnisPusher = {
  init,
  /** Reconnects at once, for example when the server can be reached again or the user clicks Retry. */
  wake: wakePushClient,
  reconnect,
  getConnectionState: (): string => pusherState.client?.connection.state ?? 'disconnected',
  /** Returns the connection's ID, which changes after each lost connection. Null while there is no connection. */
  getSocketId(): string | null {
    const { state, socket_id: id } = pusherState.client?.connection ?? {};
    return (state === 'connected' && id) || null;
  },
  waitForConnected,
  checkReachability,
  signsOffInBatches,
  disconnect,
  subscribeInbox,
  subscribeBusinessSettings,
  subscribeRoom,
  unsubscribeRoom,
  hasAskedForRoom,
  subscribePresence,
  unsubscribePresence,
  getPresenceRoomIds,
  getPresenceUnavailableRoomIds,
  subscribeAiNotepadInbox,
  unsubscribeAiNotepadInbox,
  subscribeRecorderInbox,
  unsubscribeRecorderInbox,
  subscribeMeeting,
  unsubscribeMeeting,
  triggerTyping,
  triggerRead,
  triggerDelivered,
  broadcastPresenceState,
};
