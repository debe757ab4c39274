/*
 * Connects messages from pages with the host's listeners and handlers. One-way and synchronous
 * messages are emitted on the shared `ipcMain` under their channel's name, while a request goes to
 * the single handler that the map holds for its channel. Each path first decodes the text into a
 * channel and values, then passes on an event that names the sender and its frame. Synchronous
 * messages and requests also return an encoded answer.
 */
import { EventEmitter } from 'node:events';
import type { Frame } from './contents/FrameTree';
import { createEvent } from './createEvent';
import { messageCodec } from './messageCodec';
import { throwLater } from './throwLater';

type RequestHandler = (event: never, ...values: never[]) => unknown;

class IpcMain extends EventEmitter {
  private readonly handlers = new Map<string, RequestHandler>();

  constructor() {
    super();
    // Zero removes the limit, so Node.js doesn't warn about a leak when many listeners share a
    // channel.
    this.setMaxListeners(0);
  }

  handle(channel: string, handler: RequestHandler): void {
    if (typeof handler !== 'function')
      throw new Error(`Expected handler to be a function, but found ${typeof handler}`);
    // A request has one answer, so a channel has one handler. It must be removed before another
    // can be registered.
    if (this.handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.handlers.set(channel, handler);
  }

  removeHandler(channel: string): void {
    this.handlers.delete(channel);
  }

  handlerOf(channel: string): RequestHandler | undefined {
    return this.handlers.get(channel);
  }
}

export const ipcMain = new IpcMain();

export interface Sender extends EventEmitter {
  send(channel: string, ...values: unknown[]): void;
}

export interface IpcResponse {
  text: string;
  parts: Uint8Array[];
}

function open(text: string, parts?: readonly Uint8Array[]): [channel: string, ...values: unknown[]] {
  return messageCodec.decode(text, parts) as [string, ...unknown[]];
}

/** Passes a message from `ipcRenderer.send` to the host's listeners. */
export function receiveMessage(sender: Sender, frame: Frame, text: string, sentParts: readonly Uint8Array[]): void {
  const [channel, ...values] = open(text, sentParts);
  const event = createEvent({ sender, senderFrame: frame });
  sender.emit('ipc-message', event, channel, ...values);
  ipcMain.emit(channel, event, ...values);
}

/**
 * Passes a message from `ipcRenderer.sendSync` to the host's listeners. The page is blocked until a listener sets
 * `returnValue`.
 */
export function handleSyncMessage(sender: Sender, frame: Frame, text: string): Promise<string> {
  const [channel, ...values] = open(text);
  return new Promise((resolve) => {
    const event = createEvent({ sender, senderFrame: frame });
    // The setter answers the page, even if a listener assigns the value long after `emit` has
    // returned. The first assignment counts, because a promise settles only once.
    Object.defineProperty(event, 'returnValue', {
      set: (value: unknown) => resolve(messageCodec.encode(value)),
      get: () => undefined,
    });
    try {
      // `emit` returns false if the channel has no listener. Nothing would then set `returnValue`,
      // and the page would stay blocked.
      if (!ipcMain.emit(channel, event, ...values)) resolve(messageCodec.encode(undefined));
    } catch (error) {
      throwLater(error);
      resolve(messageCodec.encode(undefined));
    }
  });
}

/**
 * Passes a message from `ipcRenderer.invoke` to the host's handler. Returns the response that settles the page's
 * promise.
 */
export async function handleRequest(
  sender: Sender,
  frame: Frame,
  id: string,
  text: string,
  sentParts: readonly Uint8Array[],
): Promise<IpcResponse> {
  const [channel, ...values] = open(text, sentParts);
  const parts: Uint8Array[] = [];
  try {
    const handler = ipcMain.handlerOf(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    // Awaiting inside the `try` turns a rejected promise of the handler into a failure response,
    // just like a missing handler or a result that can't be encoded.
    const result = await handler(createEvent({ sender, senderFrame: frame }) as never, ...(values as never[]));
    return { text: `answer ${id}:${messageCodec.encode(result, parts)}`, parts };
  } catch (error) {
    const told = new Error(`Error invoking remote method '${channel}': ${error}`);
    return { text: `failure ${id}:${messageCodec.encode(told)}`, parts: [] };
  }
}
