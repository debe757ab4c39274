import { realpath, stat } from 'node:fs/promises';
import { dirname, extname, isAbsolute, join } from 'node:path';
import { app, type BrowserWindow, dialog, shell } from 'electron';
import { z } from 'zod';
import { isDiskFull } from '../../common/isDiskFull';
import { askOnce } from '../askOnce';
import { hostLog } from '../hostLog';
import { redactForLog } from '../redactForLog';
import { safeFileName } from '../safeFileName';
import { getMainWindow } from '../startup/hostState';
import { ChosenPath } from './ChosenPath';
import { downloadToFile } from './downloadToFile';
import { DownloadRefused } from './fetchFile';
import { fileTypeFilter } from './fileTypeFilter';

const id = z.union([z.string(), z.number()]);

export const downloadRequestSchema = z.object({
  /** The ID by which the download can be cancelled. Several downloads may share it. */
  uuid: z.string().nullish(),
  url: z.string(),
  headers: z.record(z.string(), z.string()).nullish(),
  fileName: z.unknown().optional(),
  /** The folder that the save dialog suggests. The downloads folder by default. */
  directory: z.unknown().optional(),
  /** ID of the message that contains the file, or of a Drive download. The host reports the progress with this ID. */
  msgId: id.nullish(),
  fileId: id.nullish(),
  /**
   * True when the page retries a download at a new address. The file is then saved where the user has already chosen.
   */
  isAgain: z.boolean().optional(),
});

type DownloadRequest = z.infer<typeof downloadRequestSchema>;

const SAVED_PATHS_KEPT = 1000;

const cancelActions = new Map<string, Set<() => void>>();
/**
 * The paths of saved files, keyed by `msgId`. A message may contain several files, so `byFile` has a path for each file
 * ID.
 */
const savedPaths = new Map<string, { last: string; byFile: Record<string, string> }>();
/** Paths that the user has chosen for downloads whose address has expired. A retry uses them. Keyed by `uuid`. */
const refusedPlaces = new Map<string, ChosenPath>();
let saveDialogs: Promise<unknown> = Promise.resolve();
/** Number of save dialogs that are open or wait for their turn. */
let unansweredDialogs = 0;

const downloadFolder = (wanted: unknown): string =>
  typeof wanted === 'string' && isAbsolute(wanted) ? wanted : app.getPath('downloads');

async function askDestination(win: BrowserWindow, request: DownloadRequest): Promise<ChosenPath | null> {
  if (win.isDestroyed()) return null;
  const name = safeFileName(request.fileName);
  const { canceled, filePath } = await dialog.showSaveDialog(win, {
    defaultPath: join(downloadFolder(request.directory), name),
    filters: fileTypeFilter(name),
    properties: ['createDirectory', 'showOverwriteConfirmation'],
  });
  return canceled || !filePath ? null : new ChosenPath(filePath);
}

/** Opens one save dialog at a time. An error in one doesn't stop the next. */
const queueDestination = (win: BrowserWindow, request: DownloadRequest): Promise<ChosenPath | null> =>
  askOnce(request, () => {
    unansweredDialogs += 1;
    const turn = saveDialogs
      .catch(() => {})
      .then(() => askDestination(win, request))
      .finally(() => {
        unansweredDialogs -= 1;
      });
    saveDialogs = turn;
    return turn;
  });

function rememberSavedPath({ msgId, fileId }: DownloadRequest, path: string): void {
  const key = String(msgId);
  const byFile = { ...savedPaths.get(key)?.byFile, ...(fileId != null && { [fileId]: path }) };
  savedPaths.delete(key);
  savedPaths.set(key, { last: path, byFile });
  const [oldest] = savedPaths.keys();
  if (savedPaths.size > SAVED_PATHS_KEPT && oldest !== undefined) savedPaths.delete(oldest);
}

/** Registers a function that `cancelDownload` calls. Returns a function that removes it again. */
function registerCancel(uuid: string, cancel: () => void): () => void {
  const actions = cancelActions.get(uuid) ?? new Set();
  cancelActions.set(uuid, actions.add(cancel));
  return () => {
    actions.delete(cancel);
    if (actions.size === 0 && cancelActions.get(uuid) === actions) cancelActions.delete(uuid);
  };
}

export const isDownloading = (): boolean => cancelActions.size > 0;

export function cancelDownload(uuid: string): void {
  for (const cancel of [...(cancelActions.get(uuid) ?? [])]) cancel();
}

/**
 * True when a download has failed because its address has expired. Addresses on storage servers expire after an hour or
 * two.
 */
const isRunOut = (error: unknown) => error instanceof DownloadRefused && [401, 403, 410].includes(error.status);

function takeRefusedPlace(uuid: string): ChosenPath | null {
  const place = refusedPlaces.get(uuid) ?? null;
  refusedPlaces.delete(uuid);
  return place;
}

/** Returns the HTTP status or 'disk-full', so that the page can choose its message. Empty for other errors. */
function reasonOf(error: unknown): (number | 'disk-full')[] {
  if (error instanceof DownloadRefused) return [error.status];
  return isDiskFull(error) ? ['disk-full'] : [];
}

/**
 * Asks the user where to save a file, downloads it and shows it in the file manager. The progress and any error are
 * sent to the page.
 */
export async function startDownload(request: DownloadRequest): Promise<void> {
  const win = getMainWindow();
  if (!win) return;
  const tell = (channel: string, ...values: unknown[]) => {
    if (!win.isDestroyed()) win.webContents.send(channel, ...values);
  };
  const progress = (percent: number) =>
    tell('downloadFileProgress', request.msgId, percent, ...(request.fileId == null ? [] : [request.fileId]));
  const uuid = request.uuid ?? '';
  let unregister = () => {};
  let destination: ChosenPath | null = null;
  try {
    destination = request.isAgain ? takeRefusedPlace(uuid) : await queueDestination(win, request);
    if (!destination) return;
    const download = downloadToFile({
      url: request.url,
      destination: destination.path,
      finalPath: destination.avoidNewFile,
      headers: request.headers ?? undefined,
      onProgress: progress,
      onCleanupError: (error) =>
        hostLog.error(`[downloads] Temporary file cleanup: ${redactForLog((error as Error).message)}`),
    });
    unregister = registerCancel(uuid, () => {
      download.cancel();
      unregister();
      progress(0);
    });
    if (!(await download.done)) return;
    if (request.msgId != null) rememberSavedPath(request, destination.path);
    hostLog.info('[downloads] Download complete');
    // The file manager would cover the next save dialog.
    if (unansweredDialogs === 0) shell.showItemInFolder(destination.path);
  } catch (error) {
    hostLog.error(`[downloads] ${redactForLog((error as Error)?.message ?? error)}`);
    if (destination && uuid && request.fileId != null && !request.isAgain && isRunOut(error)) {
      refusedPlaces.set(uuid, destination);
      // The page needs the ID to retry this download at a new address.
      tell('downloadFileError', ...reasonOf(error), uuid);
    } else tell('downloadFileError', ...reasonOf(error));
  } finally {
    unregister();
    progress(0);
  }
}

const find = (path: string) => stat(path).catch(() => null);

/** On macOS, programs are folders with an extension, and opening one would run it. */
const mayBeProgram = async (folder: string): Promise<boolean> =>
  process.platform === 'darwin' && extname(await realpath(folder)) !== '';

/** Shows a saved file in the file manager. If the file is unknown, opens the given folder or the downloads folder. */
export async function openDownloadFolder(value: unknown): Promise<void> {
  const { directory, msgId, fileId } = (typeof value === 'object' && value ? value : { directory: value }) as {
    directory?: unknown;
    msgId?: unknown;
    fileId?: unknown;
  };
  const known = msgId == null ? undefined : savedPaths.get(String(msgId));
  const saved = fileId == null ? known?.last : known?.byFile[String(fileId)];
  // A file that was moved can't be shown, so its old folder is opened instead.
  if (saved && (await find(saved))) {
    shell.showItemInFolder(saved);
    return;
  }
  const folder = saved ? dirname(saved) : downloadFolder(directory);
  // Opens the downloads folder if `folder` is missing or is a file, because opening a file could run it.
  const isFolder = (await find(folder))?.isDirectory();
  if (isFolder && (await mayBeProgram(folder))) shell.showItemInFolder(folder);
  else await shell.openPath(isFolder ? folder : app.getPath('downloads'));
}
