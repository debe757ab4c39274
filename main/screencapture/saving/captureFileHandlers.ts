import { readFile } from 'node:fs/promises';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { CapturedImage } from '../../../common/captureRecords';
import { hostLog } from '../../hostLog';
import { rememberServedFile } from '../../servedFiles';
import { handleCapture } from '../captureHost';
import { isFileRequest, isSaveVideoWithDialogRequest, isWriteVideoFileRequest } from '../payloadTests';
import { readPicture } from '../readPicture';
import { askVideoPlace } from './askVideoPlace';
import { saveRootFor } from './captureFolders';
import { readAnnotations } from './readAnnotations';
import { replaceFile } from './replaceFile';

type PayloadTest<Payload> = (value: unknown) => value is Payload;

/** An annotated capture comes as the picture that was taken, with what was drawn on it beside. */
async function readImageFile(path: string): Promise<CapturedImage> {
  hostLog.info('[IPC:readImageFile] reading:', path);
  const annotated = await readAnnotations(path);
  if (annotated) {
    const { image, original, ops } = annotated;
    hostLog.info('[IPC:readImageFile] annotations bundle found — opening editable', ops.length);
    return { ...image, dataUrl: original.dataUrl, capturedAt: new Date().toISOString(), annotations: ops };
  }
  const image = await readPicture(path);
  if (!image) {
    hostLog.error('[IPC:readImageFile] image is empty or unreadable:', path);
    throw new Error('Could not read image file');
  }
  return image;
}

/** Logs a failure, which reaches the page as it is. */
async function attempt<Result>(failure: string, work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    hostLog.error(failure, error);
    throw error;
  }
}

async function readVideoFile(path: string): Promise<Uint8Array> {
  hostLog.info('[IPC:readVideoFile] reading:', path);
  const bytes = await attempt('[IPC:readVideoFile] readFile failed:', () => readFile(path));
  hostLog.info('[IPC:readVideoFile] read complete, byteLength:', bytes.byteLength);
  return bytes;
}

/** A page names the path: anywhere else it could write over what isn't a capture. */
async function writeVideoFile(path: string, bytes: Uint8Array): Promise<{ savedPath: string }> {
  if (!saveRootFor(path)) throw new Error(`${channels.writeVideoFile}: path outside the captures folder`);
  return writeVideo('writeVideoFile', path, bytes);
}

async function writeVideo(operation: string, path: string, bytes: Uint8Array): Promise<{ savedPath: string }> {
  refuseEmpty(bytes);
  await attempt(`[IPC:${operation}] writeFile failed:`, () => replaceFile(path, bytes));
  hostLog.info(`[IPC:${operation}] write complete →`, path);
  return { savedPath: path };
}

function refuseEmpty(bytes: Uint8Array): void {
  if (bytes.byteLength === 0) throw new Error('Video data is empty');
}

async function saveVideoWithDialog(request: {
  buffer: Uint8Array;
  defaultFilename?: string;
}): Promise<{ savedPath: string }> {
  const { buffer, defaultFilename = 'video.mp4' } = request;
  hostLog.info('[IPC:saveVideoWithDialog] byteLength and name:', buffer.byteLength, defaultFilename);
  refuseEmpty(buffer);
  const path = await askVideoPlace(defaultFilename);
  if (!path) return { savedPath: '' };
  rememberServedFile(path);
  return writeVideo('saveVideoWithDialog', path, buffer);
}

/** Films are long on their way: the log tells that a request came, and why it was refused. */
function logged<Payload>(operation: string, test: PayloadTest<Payload>): PayloadTest<Payload> {
  return (value): value is Payload => {
    hostLog.info(`[IPC:${operation}] received request, payload type:`, typeof value);
    if (test(value)) return true;
    // Bytes alone would name each of them.
    const members = ArrayBuffer.isView(value) ? [] : Object.keys(Object(value));
    hostLog.error(`[IPC:${operation}] invalid payload shape:`, JSON.stringify(members));
    return false;
  };
}

export function installCaptureFileHandlers(): void {
  handleCapture(channels.readImageFile, isFileRequest, 'Invalid read image file payload', ({ path }) =>
    readImageFile(path),
  );
  handleCapture(
    channels.readVideoFile,
    logged('readVideoFile', isFileRequest),
    'Invalid read video file payload',
    ({ path }) => readVideoFile(path),
  );
  handleCapture(
    channels.writeVideoFile,
    logged('writeVideoFile', isWriteVideoFileRequest),
    'Invalid write video file payload',
    ({ path, buffer }) => writeVideoFile(path, buffer),
  );
  handleCapture(
    channels.saveVideoWithDialog,
    logged('saveVideoWithDialog', isSaveVideoWithDialogRequest),
    'Invalid save video with dialog payload',
    saveVideoWithDialog,
  );
}
