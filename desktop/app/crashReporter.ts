import { app } from './app';
import { readUploads, type Upload, uploadCrashDumps } from './uploadCrashDumps';

let isUploading = false;

const parameters = () => ({ _productName: app.getName(), _version: app.getVersion(), prod: 'Electron' });

/** Chromium leaves a dump of every process of its own that crashes, started or not; from here they are sent. */
export const crashReporter = {
  start({ submitURL }: { submitURL: string }): void {
    isUploading = true;
    const upload = () =>
      uploadCrashDumps(app.getPath('crashDumps'), submitURL, { ...parameters(), platform: process.platform });
    // Not before this launch is known to be the running instance.
    void app.whenReady().then(upload);
    app.on('render-process-gone', upload);
    app.on('child-process-gone', upload);
  },
  getUploadToServer: (): boolean => isUploading,
  /** The newest first. */
  getUploadedReports: (): Upload[] => readUploads(app.getPath('crashDumps')),
  getLastCrashReport: (): Upload | null => readUploads(app.getPath('crashDumps'))[0] ?? null,
  getParameters: (): Record<string, string> => parameters(),
};
