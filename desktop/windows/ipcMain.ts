import { EventEmitter } from 'node:events';
import type { Frame } from './contents/FrameTree';
import { createEvent } from './createEvent';
import { messageCodec } from './messageCodec';
import { throwLater } from './throwLater';

type RequestHandler = (event: never, ...values: never[]) => unknown;

/** Receives messages of pages: by default those of every page, or of one page or frame. */
export class IpcMain extends EventEmitter {
  private readonly handlers = new Map<string, RequestHandler>();

  constructor() {
    super();
    this.setMaxListeners(0);
  }

  handle(channel: string, handler: RequestHandler): void {
    if (typeof handler !== 'function')
      throw new Error(`Expected handler to be a function, but found ${typeof handler}`);
    if (this.handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.handlers.set(channel, handler);
  }

  handleOnce(channel: string, handler: RequestHandler): void {
    this.handle(channel, (event, ...values) => {
      this.removeHandler(channel);
      return handler(event, ...values);
    });
  }

  removeHandler(channel: string): void {
    this.handlers.delete(channel);
  }

  handlerOf(channel: string): RequestHandler | undefined {
    return this.handlers.get(channel);
  }
}

export const ipcMain = new IpcMain();

/** The page that a message comes from. */
export interface Sender extends EventEmitter {
  readonly ipc: IpcMain;
  send(channel: string, ...values: unknown[]): void;
}

export interface Answer {
  text: string;
  parts: Uint8Array[];
}

function describe(sender: Sender, senderFrame: Frame) {
  return {
    type: 'frame' as const,
    sender,
    senderFrame,
    frameId: senderFrame.routingId,
    processId: senderFrame.processId,
    ports: [],
  };
}

function open(text: string, parts?: readonly Uint8Array[]): [channel: string, ...values: unknown[]] {
  return messageCodec.decode(text, parts) as [string, ...unknown[]];
}

/** `ipcRenderer.send` */
export function receiveMessage(sender: Sender, frame: Frame, text: string, sentParts: readonly Uint8Array[]): void {
  const [channel, ...values] = open(text, sentParts);
  const event = { ...createEvent(describe(sender, frame)), reply: sender.send.bind(sender) };
  sender.emit('ipc-message', event, channel, ...values);
  sender.ipc.emit(channel, event, ...values);
  ipcMain.emit(channel, event, ...values);
}

/** `ipcRenderer.sendSync`: the page stands still until a listener has set `returnValue`. */
export function answerMessage(sender: Sender, frame: Frame, text: string): Promise<string> {
  const [channel, ...values] = open(text);
  return new Promise((resolve) => {
    const event = createEvent(describe(sender, frame));
    Object.defineProperty(event, 'returnValue', {
      set: (value: unknown) => resolve(messageCodec.encode(value)),
      get: () => undefined,
    });
    const isHeard = () => {
      sender.emit('ipc-message-sync', event, channel, ...values);
      return [sender.ipc, ipcMain].map((each) => each.emit(channel, event, ...values)).includes(true);
    };
    try {
      if (!isHeard()) resolve(messageCodec.encode(undefined));
    } catch (error) {
      throwLater(error);
      resolve(messageCodec.encode(undefined));
    }
  });
}

/** `ipcRenderer.invoke`: gives what settles the page's promise. */
export async function answerRequest(
  sender: Sender,
  frame: Frame,
  id: string,
  text: string,
  sentParts: readonly Uint8Array[],
): Promise<Answer> {
  const [channel, ...values] = open(text, sentParts);
  const parts: Uint8Array[] = [];
  try {
    const handler = sender.ipc.handlerOf(channel) ?? ipcMain.handlerOf(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    const result = await handler(createEvent(describe(sender, frame)) as never, ...(values as never[]));
    return { text: `answer ${id}:${messageCodec.encode(result, parts)}`, parts };
  } catch (error) {
    const told = new Error(`Error invoking remote method '${channel}': ${error}`);
    return { text: `failure ${id}:${messageCodec.encode(told)}`, parts: [] };
  }
}
