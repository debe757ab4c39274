import { fileURLToPath } from 'node:url';
import { app, BrowserWindow } from 'electron';

/** A minimal app, with which the client's start time is compared. */
app.once('ready', () => {
  const window = new BrowserWindow({ width: 1200, height: 800, frame: false, show: false });
  window.once('ready-to-show', () => window.show());
  window.once('show', () => process.send?.('main-window-shown'));
  window.loadFile(fileURLToPath(new URL('./app.html', import.meta.url)));
});
