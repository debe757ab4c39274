import type { MessageCodec } from './createMessageCodec';

type Listener = (event: object, ...values: unknown[]) => void;

interface HostLine {
  post(text: string, parts: Uint8Array[]): void;
  ask(text: string): string;
}

interface IpcRendererParts {
  ipcRenderer: {
    send(channel: string, ...values: unknown[]): void;
    invoke(channel: string, ...values: unknown[]): Promise<unknown>;
  };
  /** Handles a message from the host, or the host's response to an `invoke`. */
  receive(text: string, parts: Uint8Array[]): void;
}

/**
 * Creates Electron's `ipcRenderer` for a bridge script. This function is passed to the page as a string, so it can't
 * use imports or closures.
 */
export function createIpcRenderer(codec: MessageCodec, host: HostLine): IpcRendererParts {
  const listeners = new Map<string, Listener[]>();
  const invocations = new Map<number, { resolve: (value: unknown) => void; reject: (error: unknown) => void }>();
  let lastInvocation = 0;

  const methods = {
    on(channel: string, listener: Listener): object {
      if (typeof listener !== 'function') throw new TypeError('The "listener" argument must be of type function.');
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
      return ipcRenderer;
    },
    removeListener(channel: string, listener: Listener): object {
      const all = listeners.get(channel) ?? [];
      const index = all.lastIndexOf(listener);
      if (index >= 0) listeners.set(channel, all.toSpliced(index, 1));
      return ipcRenderer;
    },

    send(channel: string, ...values: unknown[]) {
      const parts: Uint8Array[] = [];
      host.post(`send:${codec.encode([channel, ...values], parts)}`, parts);
    },
    sendSync(channel: string, ...values: unknown[]) {
      return codec.decode(host.ask(`sendSync:${codec.encode([channel, ...values])}`));
    },
    invoke(channel: string, ...values: unknown[]) {
      const id = ++lastInvocation;
      const parts: Uint8Array[] = [];
      const text = `invoke ${id}:${codec.encode([channel, ...values], parts)}`;
      return new Promise((resolve, reject) => {
        invocations.set(id, { resolve, reject });
        host.post(text, parts);
      });
    },
  };
  // The methods are in the prototype, which isn't copied. So if a bridge script passes this object to the page, the
  // page gets it without the methods.
  const ipcRenderer: typeof methods = Object.create(methods);

  function emit(channel: string, values: unknown[]): void {
    for (const listener of listeners.get(channel) ?? []) {
      try {
        listener({ sender: ipcRenderer, ports: [] }, ...values);
      } catch (error) {
        // If one listener throws an error, the others must still get the message.
        reportError(error);
      }
    }
  }

  function receive(text: string, parts: Uint8Array[]): void {
    const colon = text.indexOf(':');
    const [kind, id] = text.slice(0, colon).split(' ');
    const value = codec.decode(text.slice(colon + 1), parts);
    if (kind === 'message') {
      const [channel, ...values] = value as [string, ...unknown[]];
      emit(channel, values);
      return;
    }
    const invocation = invocations.get(Number(id));
    invocations.delete(Number(id));
    if (kind === 'answer') invocation?.resolve(value);
    else invocation?.reject(value);
  }

  return { ipcRenderer, receive };
}
