/*
 * Passes messages to the host through the bridge, which is looked up again for each call. Without
 * a bridge, `invoke` rejects, while the other operations do nothing.
 */
import type { IpcHandler } from '../../../common/bridgeApi';
import { getBridge } from './getBridge';

/**
 * Lets a caller of `ipc.on` unsubscribe without a check when there is no bridge.
 */
const nothing = () => {};

export const ipc = {
  send: (channel: string, ...values: unknown[]): void => getBridge()?.ipc.send(channel, ...values),
  on: (channel: string, handler: IpcHandler): (() => void) => getBridge()?.ipc.on(channel, handler) ?? nothing,
  invoke(channel: string, ...values: unknown[]): Promise<unknown> {
    const bridge = getBridge();
    if (!bridge) return Promise.reject(new Error(`ipc.invoke: not available: ${channel}`));
    return bridge.ipc.invoke(channel, ...values);
  },
  removeListener: (channel: string, handler: IpcHandler): void => getBridge()?.ipc.removeListener(channel, handler),
};

/** Sends a request to the host. Returns null if the request fails for any reason. */
export async function softInvoke(channel: string, ...values: unknown[]): Promise<unknown> {
  try {
    // The `await` must stay inside the `try`, because a promise returned directly would reject
    // past the `catch`.
    return (await ipc.invoke(channel, ...values)) ?? null;
  } catch {
    return null;
  }
}
