import { networkInterfaces } from 'node:os';
import { HostNetwork } from '../../common/host/network/HostNetwork';
import { resolveProxy } from './session/resolveProxy';

const network = new HostNetwork(async (address) => resolveProxy(address));

/** Sends requests of the host itself, not of a page. */
export const net = {
  fetch: network.fetch,
  isOnline(): boolean {
    return Object.values(networkInterfaces()).some((addresses) => addresses?.some(({ internal }) => !internal));
  },
};
