/**
 * Adds a parameter to the address of a file. A signed address stays the same, because a change would make its signature
 * invalid.
 */
export const withParameter = (url: string, parameter: string): string =>
  url.includes('X-Amz-Signature=') ? url : `${url}${url.includes('?') ? '&' : '?'}${parameter}`;
