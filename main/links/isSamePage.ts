import { isAbsolute, relative } from 'node:path';
import { fileURLToPath } from 'node:url';

/** The path of a local file address; null for every other address. */
export function localPathOf(address: string): string | null {
  try {
    return fileURLToPath(address);
  } catch {
    return null;
  }
}

export function isStrictlyInside(path: string, folder: string): boolean {
  const way = relative(folder, path);
  return way !== '' && !way.startsWith('..') && !isAbsolute(way);
}

/**
 * Whether two addresses name one page, whatever their queries. Files are compared by the platform's own path rules: on
 * Windows the same file may be written with another drive letter.
 */
export function isSamePage(first: string, second: string): boolean {
  const [one, other] = [URL.parse(first), URL.parse(second)];
  if (!one || one.protocol !== other?.protocol) return false;
  if (one.protocol === 'file:') {
    const [path, otherPath] = [localPathOf(first), localPathOf(second)];
    return path !== null && otherPath !== null && relative(path, otherPath) === '';
  }
  return /^https?:$/.test(one.protocol) && one.origin === other.origin && one.pathname === other.pathname;
}
