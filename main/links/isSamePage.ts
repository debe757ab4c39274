import { isAbsolute, relative } from 'node:path';
import { fileURLToPath } from 'node:url';

/** Returns the path of a file:// address. Null for all other addresses. */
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
 * True when both addresses show the same page, whatever their queries. Files are compared by the rules of the system:
 * on Windows, for example, the drive letter may be upper or lower case.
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
