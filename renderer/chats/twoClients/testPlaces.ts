import { AsyncLocalStorage, AsyncResource } from 'node:async_hooks';
import { IDBFactory } from 'fake-indexeddb';
import Pusher from 'pusher-js';

/** The storage and the delayed events of one test client. */
export interface Place {
  localStorage: Storage;
  indexedDB: IDBFactory;
  /** Events that arrive while the computer of the client sleeps. They run in this order when it wakes up. */
  asleep?: Array<() => void>;
}

export const places = new AsyncLocalStorage<Place>();

function memoryStorage(): Storage {
  const items = new Map<string, string>();
  return {
    get length() {
      return items.size;
    },
    key: (index) => [...items.keys()][index] ?? null,
    getItem: (key) => items.get(key) ?? null,
    setItem: (key, value) => void items.set(key, String(value)),
    removeItem: (key) => void items.delete(key),
    clear: () => items.clear(),
  };
}

export const openPlace = (): Place => ({ localStorage: memoryStorage(), indexedDB: new IDBFactory() });
const outside = openPlace();

/** Wraps a callback of a test client. Calls are delayed while the client's simulated computer is asleep. */
export const whenAwake = (run: () => void): (() => void) =>
  AsyncResource.bind(() => {
    const asleep = places.getStore()?.asleep;
    if (asleep) asleep.push(AsyncResource.bind(run));
    else run();
  });

/**
 * Gives each test client its own storage: `localStorage` and `indexedDB` belong to the client whose code is running.
 */
export function separateStorages(): void {
  for (const name of ['localStorage', 'indexedDB'] as const) {
    Object.defineProperty(globalThis, name, { configurable: true, get: () => (places.getStore() ?? outside)[name] });
  }
}

export function separateTimers(): void {
  for (const name of ['setTimeout', 'setInterval'] as const) {
    const start = globalThis[name] as (run: () => void, delay?: number) => unknown;
    Object.assign(globalThis, { [name]: (run: () => void, delay?: number) => start(whenAwake(run), delay) });
  }
}

/**
 * Makes each listener for network changes use the storage of the test client that has added it, because both clients
 * share the push library.
 */
export function separateNetwork(): void {
  const network = Pusher.Runtime.getNetwork();
  const { bind } = network;
  network.bind = (event, listen, context) => bind.call(network, event, AsyncResource.bind(listen as never), context);
}

/**
 * Makes each listener of a socket use the storage of the test client that has added it, because both clients run in one
 * process.
 */
export function ownSocket<Socket extends object>(socket: Socket): Socket {
  for (const name of ['onopen', 'onmessage', 'onclose', 'onerror']) {
    let listener = (..._heard: unknown[]) => {};
    Object.defineProperty(socket, name, {
      get: () => listener,
      set(listen?: (...heard: unknown[]) => void) {
        const hear = listen ? AsyncResource.bind(listen) : () => {};
        const inPlace = AsyncResource.bind((run: () => void) => whenAwake(run)());
        listener = (...heard) => inPlace(() => hear(...heard));
      },
    });
  }
  return socket;
}
