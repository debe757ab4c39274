/*
 * Publishes one small window's bridge under a name whose required type comes from
 * `SideWindowBridges`.
 */
import { contextBridge } from 'electron';
import type { SideWindowBridges } from '../common/sideWindowBridges';

export function exposeSideBridge<Name extends keyof SideWindowBridges>(
  name: Name,
  bridge: SideWindowBridges[Name],
): void {
  contextBridge.exposeInMainWorld(name, bridge);
}
