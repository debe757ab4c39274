/**
 * Makes requests to other machines fail immediately. Otherwise, a request for which a test has no response would fail
 * seconds later, during the next test.
 */
const { fetch, WebSocket } = globalThis;

const isHere = (address) => {
  const { hostname } = new URL(address, globalThis.location?.href ?? 'http://localhost');
  return /^$|^(.*\.)?localhost$|^127\.|^\[::1]$/.test(hostname);
};

globalThis.fetch = async (target, options) => {
  if (!isHere(target.url ?? target)) throw new TypeError('Failed to fetch');
  return fetch(target, options);
};

const NOBODY_LISTENS = 'ws://localhost:1';
// Also blocks push connections to other machines, because they use `WebSocket` instead of `fetch`.
if (WebSocket) {
  globalThis.WebSocket = new Proxy(WebSocket, {
    construct: (Socket, [address, ...options]) => new Socket(isHere(address) ? address : NOBODY_LISTENS, ...options),
  });
}
