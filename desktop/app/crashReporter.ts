import { app } from './app';
import { readUploads, type Upload, uploadCrashDumps } from './uploadCrashDumps';

let isUploading = false;

const parameters = () => ({ _productName: app.getName(), _version: app.getVersion(), prod: 'Electron' });

/** Uploads crash dumps. Chromium's processes write the dumps even if `start` is never called. */
export const crashReporter = {
  start({ submitURL }: { submitURL: string }): void {
    isUploading = true;
    const upload = () =>
      uploadCrashDumps(app.getPath('crashDumps'), submitURL, { ...parameters(), platform: process.platform });
    // Waits until the app is ready. A second instance quits before that, so it uploads nothing.
    void app.whenReady().then(upload);
    app.on('render-process-gone', upload);
    app.on('child-process-gone', upload);
  },
  getUploadToServer: (): boolean => isUploading,
  /** Returns the uploaded crash reports, the newest first. */
  getUploadedReports: (): Upload[] => readUploads(app.getPath('crashDumps')),
  getLastCrashReport: (): Upload | null => readUploads(app.getPath('crashDumps'))[0] ?? null,
  getParameters: (): Record<string, string> => parameters(),
};
