/*
 * Connects three page messages to the download functions, and removes incomplete files at the
 * start and end of a run.
 */
import { app } from 'electron';
import { z } from 'zod';
import { onPageMessage } from '../ipc/pageMessages';
import { removePartFiles } from './partFiles';
import { cancelDownload, downloadRequestSchema, openDownloadFolder, startDownload } from './startDownload';

export function installDownloadHandlers(): void {
  // Comes before the handlers, so that no download of this run can be in the list yet.
  removePartFiles();
  app.on('will-quit', removePartFiles);
  onPageMessage('downloadFile', z.tuple([downloadRequestSchema]), (_event, request) => startDownload(request));
  onPageMessage('downloadCancel', z.tuple([z.string()]), (_event, uuid) => cancelDownload(uuid));
  onPageMessage('openDownloadFolder', z.tuple([z.unknown()]), (_event, value) => openDownloadFolder(value));
}
