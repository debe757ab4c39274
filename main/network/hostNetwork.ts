import { session } from 'electron';
import { WebSocket } from 'ws';
import { HostNetwork } from '../../common/host/network/HostNetwork';
import { tellOfProxyLogin } from './tellOfProxyLogin';

/** Whatever the host itself asks of a server goes this way, as the pages' requests do: by the company's proxy, if it has one. */
export const hostNetwork = new HostNetwork((address) => session.defaultSession.resolveProxy(address), tellOfProxyLogin);

export const openHostSocket = (address: string, protocols: string[]): WebSocket =>
  new WebSocket(address, protocols, address.startsWith('wss:') ? { agent: hostNetwork.agent } : {});
