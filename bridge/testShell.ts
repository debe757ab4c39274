import { EventEmitter } from 'node:events';
import { vi } from 'vitest';

/** Stands for `electron` in the tests of the bridges: records what is sent, and answers as it is told. */
class FakeIpcRenderer extends EventEmitter {
  send = vi.fn();
  sendSync = vi.fn((..._message: unknown[]): unknown => null);
  invoke = vi.fn(async (..._message: unknown[]): Promise<unknown> => undefined);
  /** An event of the host. */
  receive(channel: string, ...values: unknown[]): void {
    this.emit(channel, {}, ...values);
  }
}

export const ipcRenderer = new FakeIpcRenderer();
export const webUtils = { getPathForFile: () => '/home/ada/plan.pdf' };

/** What the page finds in its global scope. */
export const page: Record<string, unknown> = {};
export const contextBridge = {
  exposeInMainWorld(name: string, api: unknown) {
    page[name] = api;
  },
};
