import path from 'node:path';
import { grantFileAccess } from '../grantedFiles';
import { hostLog } from '../hostLog';
import { getMachineIdSyncInline } from '../machineId';
import { dataUrlOf, sizeOf } from './bridgeImages';
import { Refusal } from './logBridgeFailure';

function textFrom(value: unknown, refusal: string): string {
  if (typeof value !== 'string') throw new Refusal(refusal);
  return value;
}

const pathFrom = (value: unknown) => textFrom(value, 'refused non-string path');

/** Loaded only when needed, because this package is large and rarely used. */
const propertyLists = () => import('plist');

/**
 * Functions that a page calls synchronously through the bridge. Each function checks its arguments. If it throws, the
 * page gets a default value.
 */
export const bridgeCalls: Record<string, (...values: unknown[]) => unknown> = {
  'paths.join': (...segments) =>
    path.join(...segments.map((segment) => textFrom(segment, 'refused non-string segment'))),
  'paths.basename': (value, suffix) => path.basename(pathFrom(value), typeof suffix === 'string' ? suffix : undefined),
  'paths.extname': (value) => path.extname(pathFrom(value)),
  'paths.dirname': (value) => path.dirname(pathFrom(value)),
  'paths.parse': (value) => path.parse(pathFrom(value)),
  'nativeImage.toDataURL': dataUrlOf,
  'nativeImage.getSize': sizeOf,
  // Lets the page use files that the user has chosen or dropped. Only the bridge can call this function, not the page
  // itself.
  'files.given': (...paths) => paths.map(pathFrom).forEach((path) => void grantFileAccess(path)),
  async 'plist.parse'(xml) {
    return (await propertyLists()).parse(textFrom(xml, 'refused non-string xml'));
  },
  async 'plist.build'(value) {
    if (typeof value !== 'object' || value === null) throw new Refusal('refused non-object input');
    const { build } = await propertyLists();
    return build(value as Parameters<typeof build>[0]);
  },
  'machineId.get': getMachineIdSyncInline,
  'log.getFileSize': hostLog.fileSize,
  'log.emptyFile': hostLog.emptyFile,
};
