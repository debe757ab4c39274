import { access, lstat, mkdir, readdir, readFile, realpath, unlink, writeFile } from 'node:fs/promises';
import { basename, dirname, join, relative, resolve, sep } from 'node:path';
import { app } from 'electron';
import { logBridgeFailure, Refusal } from './logBridgeFailure';

/** Returns the app's data folder and the downloads folder. A folder that can't be determined is left out. */
export function fsRoots(): string[] {
  return (['userData', 'downloads'] as const).flatMap((name) => {
    try {
      return [resolve(app.getPath(name))];
    } catch (error) {
      logBridgeFailure(`getFsRoots ${name}`, error);
      return [];
    }
  });
}

const isInside = (path: string, root: string) =>
  path === root || path.startsWith(root.endsWith(sep) ? root : root + sep);

/**
 * The app's data folder also contains Chromium's databases and cookies, and unsaved work of everybody who uses this
 * computer account. Pages must not access them.
 */
const PRIVATE =
  /^(?:Host|Chromium|Partitions|zedav-clips-editor|updates|Default|Network|Cookies|Local Storage|Session Storage|IndexedDB|Service Worker|WebStorage|databases|Local State|Preferences|blob_storage|Cache|Code Cache)(?:$|[-/\\])/i;

/**
 * True when the path is in an allowed folder. Checks only its text, after resolving "." and "..", and doesn't follow
 * symbolic links.
 */
export function isAllowedFsPath(path: unknown): path is string {
  return typeof path === 'string' && path !== '' && fsRoots().some((root) => isInside(resolve(path), root));
}

const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    () => false,
  );

/** Returns the path after following all symbolic links. Its last parts needn't exist yet. */
async function followLinks(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    const isMissing = ['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '');
    // A link to a missing file is refused, because it can't be followed. Writing to it could create that file outside
    // the allowed folders.
    const isLink = isMissing && (await succeeds(lstat(path)));
    if (!isMissing || isLink || dirname(path) === path) throw error;
    return join(await followLinks(dirname(path)), basename(path));
  }
}

async function isPrivate(path: string): Promise<boolean> {
  try {
    const userData = await followLinks(resolve(app.getPath('userData')));
    return isInside(path, userData) && PRIVATE.test(relative(userData, path));
  } catch {
    return false;
  }
}

/** Returns the path after following symbolic links. Null when it is private or outside the allowed folders. */
async function allowedTarget(path: unknown, follow = followLinks): Promise<string | null> {
  if (!isAllowedFsPath(path)) return null;
  try {
    const target = await follow(resolve(path));
    const roots = await Promise.all(fsRoots().map((root) => followLinks(root).catch(() => root)));
    return roots.some((root) => isInside(target, root)) && !(await isPrivate(target)) ? target : null;
  } catch (error) {
    logBridgeFailure('isAllowedFsPath resolve', error);
    return null;
  }
}

/**
 * Used for deleting. Deleting a symbolic link deletes only the link itself, so the last part of the path isn't
 * followed.
 */
const keepLastLink = async (path: string) => join(await followLinks(dirname(path)), basename(path));

function logRefusal(name: string, path: unknown): void {
  logBridgeFailure(name, new Refusal(`refused path outside allowed roots: ${path}`));
}

async function targetOf(name: string, path: unknown, follow?: typeof followLinks): Promise<string> {
  const target = await allowedTarget(path, follow);
  if (target !== null) return target;
  logRefusal(name, path);
  throw new Error(`${name}: path not allowed`);
}

/** Requests for files. Like the functions of Node.js, they reject with the errors of the file system. */
export const fileRequests: Record<string, (...values: unknown[]) => Promise<unknown>> = {
  async 'fs.readFile'(path, encoding) {
    const target = await targetOf('fs.readFile', path);
    return typeof encoding === 'string' ? readFile(target, encoding as BufferEncoding) : readFile(target);
  },
  async 'fs.writeFile'(path, data) {
    const target = await targetOf('fs.writeFile', path);
    const bytes = data instanceof ArrayBuffer ? new Uint8Array(data) : data;
    if (typeof bytes !== 'string' && !(bytes instanceof Uint8Array))
      throw new TypeError('fs.writeFile: no text or bytes');
    await writeFile(target, bytes);
  },
  async 'fs.exists'(path) {
    const target = await allowedTarget(path);
    if (target === null) logRefusal('fs.exists', path);
    return target !== null && succeeds(access(target));
  },
  async 'fs.readdir'(path) {
    const target = await allowedTarget(path);
    if (target === null) logRefusal('fs.readdir', path);
    return target === null ? [] : readdir(target);
  },
  async 'fs.unlink'(path) {
    await unlink(await targetOf('fs.unlink', path, keepLastLink));
  },
  async 'fs.mkdir'(path, options) {
    const recursive = (options as { recursive?: unknown } | null | undefined)?.recursive === true;
    await mkdir(await targetOf('fs.mkdir', path), { recursive });
  },
};
