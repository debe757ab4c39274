/*
 * Checks the permissions that a recording needs, and holds the recording back while any are
 * missing. `preflightRecordingPermissions` either calls `begin` directly, or stores it in
 * `waiting` and opens the gate with the statuses it has just read. The gate's handlers then
 * request and reread permissions, and `onProceed` runs the stored callback once all required kinds
 * are granted.
 */
import { useRef, useState } from 'react';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { type CapturePermissionKind, unknownPermissions } from '../../devices/capturePermissions';
import type { ClipsPanelControls } from '../useClipsPanelControls';
import {
  areGranted,
  openPermissionSettings,
  readPermissions,
  requestPermission,
  requiredPermissions,
} from './requiredPermissions';

const closedGate = {
  open: false,
  required: [] as CapturePermissionKind[],
  statuses: unknownPermissions,
  busy: false,
};

/** Delays a recording until it has all permissions, and asks for the missing ones. */
export function usePermissionGate({ engine, props }: ClipsPanelControls) {
  const [gate, setGate] = useState(closedGate);
  const waiting = useRef<(() => void) | null>(null);
  const { required } = gate;
  // Merges into the latest state, so that new statuses and the `busy` flag, which are set in
  // separate steps, don't overwrite each other.
  const change = (changes: Partial<typeof closedGate>) => setGate((current) => ({ ...current, ...changes }));

  const readAgain = async () => {
    const statuses = await readPermissions(required);
    change({ statuses });
    // Returned as well as stored, because `onProceed` must judge the new statuses before the next
    // render.
    return statuses;
  };
  const whileBusy = async (work: () => Promise<unknown>) => {
    change({ busy: true });
    try {
      await work();
    } catch (failure) {
      log.error('[Clips] request permission failed', failure);
    }
    change({ busy: false });
  };
  const close = () => {
    waiting.current = null;
    change({ open: false });
  };

  return {
    async preflightRecordingPermissions(begin: () => void): Promise<void> {
      const kinds = requiredPermissions(engine.videoMode, engine.selectedMicrophoneId);
      try {
        const statuses = await readPermissions(kinds);
        if (!areGranted(kinds, statuses)) {
          log.info('[Clips] permissions are missing', kinds, statuses);
          await platform.screencapture.restoreAppWindow().catch((failure) => log.error('[Clips]', failure));
          if (props.parked) props.onSurfacePanel();
          waiting.current = begin;
          change({ open: true, required: kinds, statuses });
          return;
        }
      } catch (failure) {
        // A failed check doesn't block the recording: control continues to `begin` below.
        log.error('[Clips] permission preflight failed', failure);
      }
      begin();
    },
    gate: {
      ...gate,
      onRequest: (kind: CapturePermissionKind) =>
        void whileBusy(async () => {
          await requestPermission(kind);
          await readAgain();
        }),
      onOpenSettings: (kind: CapturePermissionKind) =>
        void openPermissionSettings(kind).catch((failure) => log.error('[Clips]', failure)),
      onRecheck: () => void whileBusy(readAgain),
      onProceed: () =>
        void whileBusy(async () => {
          if (!areGranted(required, await readAgain())) return;
          // Must be read before `close`, which clears it. It is null if the gate was closed during
          // the reread, and then nothing starts.
          const begin = waiting.current;
          close();
          begin?.();
        }),
      onClose: close,
    },
  };
}
