import { join } from 'node:path';
import { app, crashReporter, protocol } from 'electron';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { installErrorLogging } from './installErrorLogging';
import {
  APP_DATA_FOLDER,
  APP_USER_MODEL_ID,
  PRIVILEGED_SCHEME,
  readEnvironmentFile,
  readHostConfig,
} from './readHostConfig';

/** Does everything that must happen before the app is ready, and before any file is written into its folders. */
export function prepareProcess(platform = process.platform): void {
  // A run from source must not damage the data of an installed app, so `npm start` passes another folder.
  const ownFolder = app.commandLine.getSwitchValue('data-folder');
  if (app.isPackaged) app.setPath('userData', join(app.getPath('appData'), APP_DATA_FOLDER));
  else if (ownFolder) app.setPath('userData', ownFolder);
  protocol.registerSchemesAsPrivileged([
    {
      scheme: PRIVILEGED_SCHEME,
      privileges: { standard: true, secure: true, corsEnabled: true, supportFetchAPI: true },
    },
  ]);
  readEnvironmentFile();
  const { CRASH_REPORTER_URL: submitURL } = process.env;
  if (submitURL) crashReporter.start({ submitURL, ignoreSystemCrashHandler: true });
  readHostConfig();
  installErrorLogging();
  app.setAppUserModelId(APP_USER_MODEL_ID);
  // Hardware acceleration is off on Linux, because its graphics drivers differ too much to rely on them.
  if (platform === 'linux') guarded('[configureHardwareAcceleration]', () => app.disableHardwareAcceleration())();
  app.on('child-process-gone', (_event, { type, reason, exitCode }) => {
    if (type === 'GPU') hostLog.error(`[main/gpu] GPU process gone: ${reason} (exit ${exitCode})`);
  });
}

export function logGraphics(): void {
  const { video_decode = 'unknown', gpu_compositing = 'unknown' } = app.getGPUFeatureStatus() ?? {};
  hostLog.info(`[main/gpu] video_decode=${video_decode} gpu_compositing=${gpu_compositing}`);
}
