import { contextBridge } from 'electron';
import type { BridgeApi } from '../common/bridgeApi';
import { hostFacts } from './hostServices';
import { ipcNamespace } from './ipcNamespace';
import { logNamespace } from './logNamespace';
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

const api: BridgeApi = {
  shell: shellNamespace,
  clipboard: clipboardNamespace,
  webUtils: webUtilsNamespace,
  app: appNamespace,
  paths: pathsNamespace,
  os: osNamespace,
  log: logNamespace,
  ipc: ipcNamespace,
  env: hostFacts.env,
  zozuri: zozuriNamespace,
  screencapture: screencaptureNamespace,
};

/**
 * The shell copies and freezes what it exposes. The page's own namespace `KV` must stay open to the page, so the page
 * makes it, and takes this object in as its `api`.
 */
contextBridge.exposeInMainWorld('KV_API', api);
