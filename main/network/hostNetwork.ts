import { session } from 'electron';
import { WebSocket } from 'ws';
import { HostNetwork } from '../../common/host/network/HostNetwork';
import { tellOfProxyLogin } from './tellOfProxyLogin';

/**
 * Must be used for every request of the host. The request then goes through the company's proxy if there is one, like
 * the requests of pages.
 */
export const hostNetwork = new HostNetwork((address) => session.defaultSession.resolveProxy(address), tellOfProxyLogin);

export const openHostSocket = (address: string, protocols: string[]): WebSocket =>
  new WebSocket(address, protocols, address.startsWith('wss:') ? { agent: hostNetwork.agent } : {});
