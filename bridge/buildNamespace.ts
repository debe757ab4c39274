import { ipcRenderer } from 'electron';
import type { IpcHandler } from '../common/bridgeApi';
import type { EventChannel, MessageChannel, RequestChannel } from '../common/ipcChannels';
import { invokeHost } from './invokeHost';
import { safeCall } from './safeCall';
import { subscribe } from './subscribe';

type Operation = (value?: unknown) => unknown;
type Member = (name: string, fallback: Operation) => Operation;
type Shape = (value: unknown) => unknown;

/** For messages without a value. Drops a value that the page passes by mistake, such as a click event. */
const sendsNothing: Shape = () => undefined;
export const passUnchanged: Shape = (value) => value;

/** Channels that have their own function in the bridge. Pages can't use them through the general `ipc`. */
type UnlistedChannel = 'editor:save-video-thumbnail' | 'editor:staged-video' | 'editor:video-address';

export function request(channel: RequestChannel | UnlistedChannel, shape = sendsNothing): Member {
  return (name, fallback) => (value) => safeCall(name, () => invokeHost(channel, shape(value)), fallback);
}

export function message(channel: MessageChannel, shape = sendsNothing): Member {
  return (name, fallback) => (value) => safeCall(name, () => ipcRenderer.send(channel, shape(value)), fallback);
}

/** Lets the page listen to an event. The handler receives the event's first value. */
export function event(channel: EventChannel): Member {
  return (name) => (handler) => subscribe(name, channel, handler as IpcHandler, 'first');
}

/** Lets the page listen to an event. The handler receives no value, even if the event has one. */
export function signal(channel: EventChannel): Member {
  return (name) => (handler) => subscribe(name, channel, handler as IpcHandler, 'none');
}

/**
 * Creates an object with functions for the page, such as `KV_API.screencapture`. A function returns its fallback result
 * when its message to the host can't be sent.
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
