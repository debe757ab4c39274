import type { ReactNode } from 'react';
import { captureContext } from './useCaptureContext';
import { useCaptureEngine } from './useCaptureEngine';

/** Holds the capture engine of the main window; there is one. */
export function CaptureProvider({ children }: { children: ReactNode }) {
  return <captureContext.Provider value={useCaptureEngine()}>{children}</captureContext.Provider>;
}
