import { screencapture, zozuri } from './captureNamespaces';
import { noteWindows, pdf, updates } from './hostServices';
import { ipc } from './ipc';
import { recorderBridge } from './recorderBridge';
import { app, clipboard, env, machineId, nativeImage, os, paths, shell, webUtils } from './systemNamespaces';

/**
 * All features call the host through this object. In the browser build, which has no bridge, most operations return an
 * empty value. Those that only call `ipc.invoke` reject.
 */
export const platform = {
  shell,
  clipboard,
  webUtils,
  nativeImage,
  app,
  paths,
  os,
  machineId,
  ipc,
  noteWindows,
  pdf,
  updates,
  recorderBridge,
  zozuri,
  screencapture,
  env,
};
