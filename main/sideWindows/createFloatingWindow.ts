import { BrowserWindow, type Rectangle } from 'electron';
import { resolveCaptureBridgePath } from './resolveCaptureBridgePath';

interface FloatingWindow {
  bounds: Rectangle;
  title: string;
  hasShadow: boolean;
  /** The file of its bridge. */
  bridge: string;
}

/** A small window without a frame over all others, such as the controls of a recording. It begins hidden. */
export const createFloatingWindow = ({ bounds, title, hasShadow, bridge }: FloatingWindow): BrowserWindow =>
  new BrowserWindow({
    ...bounds,
    title,
    frame: false,
    transparent: true,
    resizable: false,
    movable: true,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    alwaysOnTop: true,
    hasShadow,
    skipTaskbar: process.platform !== 'darwin',
    show: false,
    webPreferences: {
      preload: resolveCaptureBridgePath(bridge),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      backgroundThrottling: false,
    },
  });
