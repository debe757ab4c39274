import { ipcRenderer } from 'electron';
import type { IpcHandler } from '../common/bridgeApi';
import type { EventChannel, MessageChannel, RequestChannel } from '../common/ipcChannels';
import { invokeHost } from './invokeHost';
import { safeCall } from './safeCall';
import { subscribe } from './subscribe';

type Operation = (value?: unknown) => unknown;
type Member = (name: string, fallback: Operation) => Operation;
type Shape = (value: unknown) => unknown;

/** Ignores the value. A page may pass something by mistake, for example the event of a click. */
const sendsNothing: Shape = () => undefined;
export const asGiven: Shape = (value) => value;

/** Channels of the main page that `ipc` doesn't allow. */
type UnlistedChannel = 'editor:save-video-thumbnail' | 'editor:staged-video' | 'editor:video-address';

export function request(channel: RequestChannel | UnlistedChannel, shape = sendsNothing): Member {
  return (name, fallback) => (value) => safeCall(name, () => invokeHost(channel, shape(value)), fallback);
}

export function message(channel: MessageChannel, shape = sendsNothing): Member {
  return (name, fallback) => (value) => safeCall(name, () => ipcRenderer.send(channel, shape(value)), fallback);
}

/** The handler receives the first value of the event. */
export function event(channel: EventChannel): Member {
  return (name) => (handler) => subscribe(name, channel, handler as IpcHandler, 'first');
}

/** The handler receives no value, even if the event has one. */
export function signal(channel: EventChannel): Member {
  return (name) => (handler) => subscribe(name, channel, handler as IpcHandler, 'none');
}

/**
 * Creates a namespace in which each function uses one channel. When the host can't be reached, a function returns the
 * result of its fallback.
 */
export function buildNamespace<Namespace extends object>(
  namespace: string,
  fallbacks: Namespace,
  members: Record<keyof Namespace, Member>,
): Namespace {
  const operations = Object.entries<Member>(members).map(([member, build]) => {
    const fallback = fallbacks[member as keyof Namespace] as Operation;
    return [member, build(`${namespace}.${member}`, fallback)] as const;
  });
  return Object.fromEntries(operations) as Namespace;
}
