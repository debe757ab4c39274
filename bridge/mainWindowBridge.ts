/*
 * Combines the namespaces into one object and exposes it to the main window's page. Importing the
 * modules already does part of the work: the host facts are read from the process arguments then,
 * so the arguments must be complete before this code loads. Later calls from the page go directly
 * to the functions of the namespaces.
 */
import { contextBridge } from 'electron';
import type { BridgeApi } from '../common/bridgeApi';
import { audioCaptureNamespace } from './audioCaptureNamespace';
import { fsNamespace, logNamespace, machineIdNamespace, plistNamespace } from './fileNamespaces';
import { hostFacts } from './hostServices';
import { ipcNamespace } from './ipcNamespace';
import { nativeImageNamespace } from './nativeImageNamespace';
import { screencaptureNamespace } from './screencaptureNamespace';
import {
  appNamespace,
  clipboardNamespace,
  osNamespace,
  pathsNamespace,
  shellNamespace,
  webUtilsNamespace,
} from './systemNamespaces';
import { zozuriNamespace } from './zozuriNamespace';

/**
 * The type requires every namespace of `BridgeApi`, so a forgotten one is a compile error. `env`
 * holds plain values read at the start, not functions.
 */
const api: BridgeApi = {
  shell: shellNamespace,
  clipboard: clipboardNamespace,
  webUtils: webUtilsNamespace,
  nativeImage: nativeImageNamespace,
  app: appNamespace,
  paths: pathsNamespace,
  os: osNamespace,
  fs: fsNamespace,
  log: logNamespace,
  plist: plistNamespace,
  machineId: machineIdNamespace,
  ipc: ipcNamespace,
  env: hostFacts.env,
  audioCapture: audioCaptureNamespace,
  zozuri: zozuriNamespace,
  screencapture: screencaptureNamespace,
};

/**
 * The page stores this object as `KV.api`. It can't replace `KV`, because Electron freezes this object, and `KV` must
 * stay extensible.
 */
contextBridge.exposeInMainWorld('KV_API', api);
