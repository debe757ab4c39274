import { app } from './app';
import { uploadCrashDumps } from './uploadCrashDumps';

/** Chromium leaves a dump of every process of its own that crashes, started or not; from here they are sent. */
export const crashReporter = {
  start({ submitURL }: { submitURL: string }): void {
    const upload = () => {
      const about = { _productName: app.getName(), _version: app.getVersion(), prod: 'Electron' };
      return uploadCrashDumps(app.getPath('crashDumps'), submitURL, { ...about, platform: process.platform });
    };
    // Not before this launch is known to be the running instance.
    void app.whenReady().then(upload);
    app.on('render-process-gone', upload);
    app.on('child-process-gone', upload);
  },
};
