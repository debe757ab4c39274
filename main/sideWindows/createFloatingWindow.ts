import { BrowserWindow, type Rectangle } from 'electron';
import { resolveCaptureBridgePath } from './resolveCaptureBridgePath';

interface FloatingWindow {
  bounds: Rectangle;
  title: string;
  hasShadow: boolean;
  /** File name of the preload script. */
  bridge: string;
}

/**
 * Creates a small window without a frame that stays on top, such as the controls of a recording. It is hidden at first.
 */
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
