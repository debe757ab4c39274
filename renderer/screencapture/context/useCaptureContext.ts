/*
 * Passes the engine's result from the provider to components. The default is null, so using the
 * hook outside a provider throws at once.
 */
import { createContext, useContext } from 'react';
import type { useCaptureEngine } from './useCaptureEngine';

export type CaptureContext = ReturnType<typeof useCaptureEngine>;

export const captureContext = createContext<CaptureContext | null>(null);

export function useCaptureContext(): CaptureContext {
  const context = useContext(captureContext);
  if (!context) throw new Error('useCaptureContext must be used within a CaptureProvider');
  return context;
}
