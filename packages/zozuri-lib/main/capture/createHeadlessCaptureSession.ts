import type { CaptureSession } from '../agent/managerContext';

const nothing = () => {};

/** Replaces the panel, the window for captures, in apps without one. It only remembers whether a capture is open. */
export function createHeadlessCaptureSession(
  onChange?: (isOpen: boolean) => void,
): CaptureSession & { headless: true } {
  let isOpen = false;
  function change(next: boolean) {
    if (isOpen === next) return;
    isOpen = next;
    try {
      onChange?.(next);
    } catch {
      // The session is already open or closed. An error in the callback doesn't change that.
    }
  }
  return {
    headless: true,
    open: () => change(true),
    close: () => change(false),
    isOpen: () => isOpen,
    getWindow: () => null,
    ...{ bringToFront: nothing, allowNextClose: nothing, setCloseGuard: nothing, requestSave: nothing },
    ...{ sendMicLevel: nothing, sendMicDevices: nothing, sendHint: nothing, sendTranscript: nothing },
    ...{ setListeningState: nothing, sendNotesProcessing: nothing, sendNotesResult: nothing, sendNotesError: nothing },
    ...{ sendLoadNote: nothing, sendTemplatePrefsUpdated: nothing, sendToPanel: nothing },
  };
}
