/*
 * Runs the capture engine for as long as the provider is mounted, and shares its result with all
 * components below.
 */
import type { ReactNode } from 'react';
import type { MediaRuntime } from '../engine/mediaRuntime';
import { captureContext } from './useCaptureContext';
import { useCaptureEngine } from './useCaptureEngine';

export function CaptureProvider({ media, children }: { media?: MediaRuntime; children: ReactNode }) {
  return <captureContext.Provider value={useCaptureEngine(media)}>{children}</captureContext.Provider>;
}
