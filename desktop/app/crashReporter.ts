import { mkdirSync } from 'node:fs';
import { app } from './app';

interface StartOptions {
  submitURL?: string;
  uploadToServer?: boolean;
  extra?: Record<string, string>;
}

const parameters: Record<string, string> = {};
let uploads = false;

/** Chromium writes its dumps into the folder that it is started with; nothing is sent from here. */
export const crashReporter = {
  start({ submitURL = '', uploadToServer = true, extra = {} }: StartOptions = {}): void {
    uploads = uploadToServer && submitURL !== '';
    Object.assign(parameters, extra);
    mkdirSync(app.getPath('crashDumps'), { recursive: true });
  },
  getUploadToServer: (): boolean => uploads,
  setUploadToServer(on: boolean): void {
    uploads = on;
  },
  getLastCrashReport: () => null,
  getUploadedReports: () => [],
  getParameters: (): Record<string, string> => ({ ...parameters }),
  addExtraParameter(key: string, value: string): void {
    parameters[key] = value;
  },
  removeExtraParameter(key: string): void {
    delete parameters[key];
  },
};
