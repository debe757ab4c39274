import { session } from 'electron';
import { WebSocket } from 'ws';
import { HostNetwork } from '../../common/host/network/HostNetwork';
import { tellOfProxyLogin } from './tellOfProxyLogin';

/**
 * Every request of the host must use this. Like the requests of pages, it then goes through the company's proxy if
 * there is one.
 */
export const hostNetwork = new HostNetwork((address) => session.defaultSession.resolveProxy(address), tellOfProxyLogin);

export const openHostSocket = (address: string, protocols: string[]): WebSocket =>
  new WebSocket(address, protocols, address.startsWith('wss:') ? { agent: hostNetwork.agent } : {});
