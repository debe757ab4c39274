import { screencapture, zozuri } from './captureNamespaces';
import { noteWindows, pdf, updates } from './hostServices';
import { ipc } from './ipc';
import { recorderBridge } from './recorderBridge';
import { app, clipboard, env, machineId, nativeImage, os, paths, shell, webUtils } from './systemNamespaces';

/**
 * The one way from feature code to the host. Every operation has a fixed answer where there is no bridge, so callers
 * need no test for it.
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
