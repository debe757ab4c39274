/**
 * A request that a test forgot to answer fails at once. Sent out into the network, it would fail seconds later, in the middle
 * of the next test.
 */
const { fetch } = globalThis;
globalThis.fetch = (target, options) => {
  const { hostname, protocol } = new URL(target.url ?? target, globalThis.location?.href ?? 'http://localhost');
  const isHere = !protocol.startsWith('http') || /^(.*\.)?localhost$|^127\.|^\[::1]$/.test(hostname);
  return isHere ? fetch(target, options) : Promise.reject(new TypeError('Failed to fetch'));
};
