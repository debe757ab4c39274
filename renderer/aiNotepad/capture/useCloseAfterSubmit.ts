/*
 * Closes a form when its phase goes directly from 'submitting' to 'idle'; any other change, or an
 * initial 'idle', leaves it open.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import type { SubmitPhase } from '../state/captureState';

export function useCloseAfterSubmit(phase: SubmitPhase, onClose: () => void): void {
  const before = useRef(phase);
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const isMade = before.current === 'submitting' && phase === 'idle';
    before.current = phase;
    if (isMade) close();
  }, [phase]);
}
