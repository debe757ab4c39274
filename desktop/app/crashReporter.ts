import { app } from './app';
import { readUploads, type Upload, uploadCrashDumps } from './uploadCrashDumps';

interface StartOptions {
  submitURL?: string;
  companyName?: string;
  productName?: string;
  uploadToServer?: boolean;
  extra?: Record<string, string>;
  globalExtra?: Record<string, string>;
}

const parameters: Record<string, string> = {};
let fixed: Record<string, string> = {};
let address = '';
let isUploading = false;

async function upload(): Promise<void> {
  if (!isUploading || !address) return;
  const { platform } = process;
  const fields = { ...parameters, ...fixed, _version: app.getVersion(), prod: 'Electron', platform };
  await uploadCrashDumps(app.getPath('crashDumps'), address, fields);
}

/** Chromium leaves a dump of every process of its own that crashes, started or not; from here they are sent. */
export const crashReporter = {
  start(options: StartOptions): void {
    const { submitURL = '', companyName, productName = app.getName(), uploadToServer = true } = options;
    address = submitURL;
    isUploading = uploadToServer;
    Object.assign(parameters, options.extra);
    fixed = { ...options.globalExtra, _productName: productName, ...(companyName && { _companyName: companyName }) };
    // Not before this launch is known to be the running instance.
    void app.whenReady().then(upload);
    app.on('render-process-gone', upload);
    app.on('child-process-gone', upload);
  },
  getUploadToServer: (): boolean => isUploading,
  setUploadToServer(on: boolean): void {
    isUploading = on;
  },
  getUploadedReports: (): Upload[] => readUploads(app.getPath('crashDumps')),
  getLastCrashReport: (): Upload | null => readUploads(app.getPath('crashDumps'))[0] ?? null,
  getParameters: (): Record<string, string> => ({ ...parameters }),
  addExtraParameter(key: string, value: string): void {
    parameters[key] = value;
  },
  removeExtraParameter(key: string): void {
    delete parameters[key];
  },
};
