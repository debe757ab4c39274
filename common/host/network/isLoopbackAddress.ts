/** True for localhost and the loopback addresses. */
export const isLoopbackAddress = (host: string): boolean =>
  /^(.*\.)?localhost\.?$/i.test(host) || /^127(\.\d+){3}$/.test(host) || /^(::1|\[::1\])$/.test(host);
