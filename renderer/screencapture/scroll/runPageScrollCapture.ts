import type { CapturedImage, ScreenSourceInfo, ScrollCaptureRequest } from '../../../common/captureRecords';
import type { Size } from '../captureSizes';

export interface ScrollTexts {
  /** Of the control bar. */
  labels: ScrollCaptureRequest['labels'];
  ready: string;
  scrolling: string;
  tooFast: string;
  full: string;
  finishing: string;
  height: (rows: number) => string;
}

export type ScrollTarget =
  | { kind: 'window'; sourceId: string; scaleFactor?: number; maxSize?: Size }
  | { kind: 'region'; listScreens: () => Promise<ScreenSourceInfo[]> };

export interface ScrollCapture {
  target: ScrollTarget;
  texts: ScrollTexts;
  hideAppWindow?: boolean;
}

export async function runPageScrollCapture(_capture: ScrollCapture): Promise<CapturedImage | null> {
  return null;
}
