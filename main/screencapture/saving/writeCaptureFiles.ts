/*
 * Writes images and videos that a page sends to the host. `installCaptureWriteHandlers` connects
 * three channels, each with a check for its payload. Two of the requests name their own path, so
 * they must pass `refuseOutside`. The third lets the user pick the path in a dialog, so it may lie
 * anywhere. All three end in `write`, and each refuses empty data before that, so that an existing
 * file is never replaced by nothing.
 */
import { BrowserWindow, dialog } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { ImageFormat } from '../../../common/captureRecords';
import { replaceFile } from '../../../common/host/replaceFile';
import { grantFileAccess } from '../../grantedFiles';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { handleCapture } from '../captureHost';
import { isSaveVideoWithDialogRequest, isWriteImageFileRequest, isWriteVideoFileRequest } from '../payloadChecks';
import { saveRootFor } from './captureFolders';
import { encodeImage } from './encodeImage';

type Saved = { savedPath: string };

async function write(path: string, content: Uint8Array): Promise<Saved> {
  await replaceFile(path, content);
  hostLog.info('[screencapture/saving] written:', path);
  return { savedPath: path };
}

/**
 * Throws when the path isn't in a folder for captures. The path comes from a page, which must not overwrite other
 * files.
 */
function refuseOutside(path: string): void {
  if (!saveRootFor(path)) throw new Error('The path lies outside the captures folder');
}

function refuseEmpty(video: Uint8Array): void {
  if (video.byteLength === 0) throw new Error('Video data is empty');
}

export async function writeVideoFile({ path, buffer }: { path: string; buffer: Uint8Array }): Promise<Saved> {
  refuseOutside(path);
  refuseEmpty(buffer);
  return write(path, buffer);
}

export async function writeImageFile(request: { path: string; dataUrl: string; format: ImageFormat }): Promise<Saved> {
  refuseOutside(request.path);
  // Encoding comes before writing, so data that yields no image throws while the old file is still
  // untouched.
  const image = encodeImage(request.dataUrl, request.format);
  if (!image) throw new Error('Image data is empty');
  return write(request.path, image);
}

export async function saveVideoWithDialog(request: {
  buffer: Uint8Array;
  defaultFilename?: string;
}): Promise<{ savedPath: string | null }> {
  // Checked before the dialog opens, so the user isn't asked for a name when there is nothing to
  // save.
  refuseEmpty(request.buffer);
  const options = {
    title: hostTranslator.__('save_video_as'),
    defaultPath: request.defaultFilename || 'video.mp4',
    filters: [{ name: hostTranslator.__('save_video_kind'), extensions: ['mp4'] }],
  };
  const parent = BrowserWindow.getFocusedWindow();
  // With a focused window the dialog belongs to that window. Without one, for example when another
  // app is in front, it opens on its own.
  const { filePath } = await (parent ? dialog.showSaveDialog(parent, options) : dialog.showSaveDialog(options));
  // Closing the dialog isn't an error: the page gets null as the path and nothing is written.
  if (!filePath) return { savedPath: null };
  // The chosen path is granted before the write, so the grant remains even if writing then fails.
  grantFileAccess(filePath);
  return write(filePath, request.buffer);
}

export function installCaptureWriteHandlers(): void {
  handleCapture(channels.writeVideoFile, isWriteVideoFileRequest, 'Invalid write video file payload', writeVideoFile);
  handleCapture(channels.writeImageFile, isWriteImageFileRequest, 'Invalid write image file payload', writeImageFile);
  handleCapture(
    channels.saveVideoWithDialog,
    isSaveVideoWithDialogRequest,
    'Invalid save video with dialog payload',
    saveVideoWithDialog,
  );
}
