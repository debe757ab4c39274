import { session } from 'electron';
import { WebSocket } from 'ws';
import { HostNetwork } from '../../common/host/network/HostNetwork';
import { showProxyLoginError } from './showProxyLoginError';

/** All requests of the host must use this, because it sends them through the company's proxy if there is one. */
export const hostNetwork = new HostNetwork(
  (address) => session.defaultSession.resolveProxy(address),
  showProxyLoginError,
);

export const openHostSocket = (address: string, protocols: string[]): WebSocket =>
  new WebSocket(address, protocols, address.startsWith('wss:') ? { agent: hostNetwork.agent } : {});
