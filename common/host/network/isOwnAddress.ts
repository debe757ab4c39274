/** Whether a host's name means this machine itself. */
export const isOwnAddress = (host: string): boolean =>
  /^(.*\.)?localhost\.?$/i.test(host) || /^127(\.\d+){3}$/.test(host) || /^(::1|\[::1\])$/.test(host);
