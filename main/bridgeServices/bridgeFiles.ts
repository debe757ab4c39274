import { access, lstat, mkdir, readdir, readFile, realpath, unlink, writeFile } from 'node:fs/promises';
import { basename, dirname, join, relative, resolve, sep } from 'node:path';
import { app } from 'electron';
import { logBridgeFailure, Refusal } from './logBridgeFailure';

/** Returns the folders that pages may access: the app's data folder and the downloads folder. */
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
 * The parts of the app's data folder that pages must not access, such as Chromium's cookies and the unsaved work of
 * other users.
 */
const PRIVATE =
  /^(?:Host|Chromium|Partitions|zedav-clips-editor|updates|Default|Network|Cookies|Local Storage|Session Storage|IndexedDB|Service Worker|WebStorage|databases|Local State|Preferences|blob_storage|Cache|Code Cache)(?:$|[-/\\])/i;

/**
 * True when the path is in an allowed folder. Doesn't follow symbolic links, so the path may still lead to another
 * folder.
 */
export function isAllowedFsPath(path: unknown): path is string {
  return typeof path === 'string' && path !== '' && fsRoots().some((root) => isInside(resolve(path), root));
}

const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    () => false,
  );

/** Returns the path after following all symbolic links. The file needn't exist yet. */
async function followLinks(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    const isMissing = ['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '');
    // A symbolic link to a missing file is refused, because writing to it could create a file outside the allowed
    // folders.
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

/** Returns the path after following symbolic links. Null when pages must not access this path. */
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
 * Follows symbolic links in all but the last part of the path. Used for deleting, which removes a link itself and not
 * its target.
 */
const followFolderLinks = async (path: string) => join(await followLinks(dirname(path)), basename(path));

function logRefusal(name: string, path: unknown): void {
  logBridgeFailure(name, new Refusal(`refused path outside allowed roots: ${path}`));
}

async function targetOf(name: string, path: unknown, follow?: typeof followLinks): Promise<string> {
  const target = await allowedTarget(path, follow);
  if (target !== null) return target;
  logRefusal(name, path);
  throw new Error(`${name}: path not allowed`);
}

/**
 * File requests from pages. They reject with the same errors as the functions of Node.js, except for forbidden paths.
 */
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
    await unlink(await targetOf('fs.unlink', path, followFolderLinks));
  },
  async 'fs.mkdir'(path, options) {
    const recursive = (options as { recursive?: unknown } | null | undefined)?.recursive === true;
    await mkdir(await targetOf('fs.mkdir', path), { recursive });
  },
};
