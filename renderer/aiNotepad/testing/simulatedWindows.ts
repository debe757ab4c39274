import { AsyncLocalStorage, AsyncResource } from 'node:async_hooks';
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';

type Notepad = typeof import('./testNotepad')['notepad'];

/** A simulated computer. Its windows share their storage. */
export interface Device {
  name: string;
  localStorage: Storage;
  indexedDB: IDBFactory;
  isOnline: boolean;
}

/** A simulated window. After it has closed, none of its code runs. */
export interface Page {
  notepad: Notepad;
  device: Device;
  who: string;
  isAlive: boolean;
  /** Set when the window shows only a single note. */
  noteId?: number;
}

export const pages = new AsyncLocalStorage<Page>();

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

export const newDevice = (name: string): Device => ({
  name,
  localStorage: memoryStorage(),
  indexedDB: new IDBFactory(),
  isOnline: true,
});
const outside = newDevice('none');

/** Gives each window its own timers, and the storage of its computer. */
export function separateWindows(): void {
  for (const name of ['localStorage', 'indexedDB'] as const) {
    Object.defineProperty(globalThis, name, {
      configurable: true,
      get() {
        const page = pages.getStore();
        return (page?.isAlive ? page.device : outside)[name];
      },
    });
  }
  for (const name of ['setTimeout', 'setInterval'] as const) {
    const start = globalThis[name] as (run: () => void, delay?: number) => unknown;
    const ofPage = (run: () => void, delay?: number) => {
      const page = pages.getStore();
      return start(
        AsyncResource.bind(() => (page?.isAlive === false ? undefined : run())),
        delay,
      );
    };
    Object.assign(globalThis, { [name]: ofPage });
  }
}

/** Simulates the browser's locks and messages. Both work only between windows on the same computer. */
export function shareLocks(): void {
  const heldOn = new Map<Device | undefined, Map<string, Page>>();
  const heldHere = () => {
    const { device } = pages.getStore() ?? {};
    const held = heldOn.get(device) ?? new Map<string, Page>();
    heldOn.set(device, held);
    return held;
  };
  const waiting: Array<() => void> = [];
  vi.stubGlobal('navigator', {
    onLine: true,
    userAgent: 'test',
    language: 'en',
    locks: {
      async request(name: string, run: () => Promise<unknown>) {
        const page = pages.getStore();
        const held = heldHere();
        const isFree = () => !held.get(name)?.isAlive;
        while (!isFree()) await new Promise<void>((resolve) => waiting.push(resolve));
        if (!page?.isAlive) return new Promise(() => {});
        held.set(name, page);
        return run().finally(() => held.get(name) === page && held.delete(name));
      },
      query: async () => {
        for (const wake of waiting.splice(0)) wake();
        return { held: [...heldHere()].flatMap(([name, page]) => (page.isAlive ? { name } : [])) };
      },
    },
  });
  const channels = new Set<Channel>();
  class Channel {
    readonly page = pages.getStore();
    onmessage?: (event: { data: unknown }) => void;
    constructor(readonly name: string) {
      channels.add(this);
    }
    postMessage(data: unknown) {
      for (const each of channels) {
        const isReached = each !== this && each.name === this.name && each.page?.device === this.page?.device;
        if (isReached && each.page?.isAlive) pages.run(each.page, () => each.onmessage?.({ data }));
      }
    }
    close() {
      channels.delete(this);
    }
  }
  vi.stubGlobal('BroadcastChannel', Channel);
  vi.stubGlobal('location', {
    get search() {
      const { noteId } = pages.getStore() ?? {};
      return noteId ? `?noteWindow=${noteId}` : '';
    },
  });
}

export const loaded: Notepad[] = [];
const WINDOWS = 7;

/**
 * Loads a separate copy of the app's modules for each window. All runs use the same copies, because loading takes long.
 */
export async function loadWindows(): Promise<void> {
  while (loaded.length < WINDOWS) {
    vi.resetModules();
    const page = { device: outside, who: '', isAlive: true, notepad: null as never };
    const { notepad } = await pages.run(page, () => import('./testNotepad'));
    loaded.push(notepad);
  }
}

/** Runs code in a window, with the storage of its computer. */
export const run = <Result>(page: Page, act: () => Result): Result => pages.run(page, act);
