import { EventEmitter } from 'node:events';
import { vi } from 'vitest';

/**
 * Replaces Electron's `ipcRenderer` in tests of the bridges. Records the sent messages and returns prepared responses.
 */
class FakeIpcRenderer extends EventEmitter {
  send = vi.fn();
  sendSync = vi.fn((..._message: unknown[]): unknown => null);
  invoke = vi.fn(async (..._message: unknown[]): Promise<unknown> => undefined);
  /** Simulates an event from the host. */
  receive(channel: string, ...values: unknown[]): void {
    this.emit(channel, {}, ...values);
  }
}

export const ipcRenderer = new FakeIpcRenderer();
export const webUtils = { getPathForFile: () => '/home/ada/plan.pdf' };

/** Everything that the bridges expose to the page. */
export const page: Record<string, unknown> = {};
export const contextBridge = {
  exposeInMainWorld(name: string, api: unknown) {
    page[name] = api;
  },
};
