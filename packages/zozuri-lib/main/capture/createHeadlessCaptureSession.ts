import type { CaptureSession } from '../agent/managerContext';

const nothing = () => {};

/**
 * Used instead of the panel when the host has turned the panel off. Shows nothing, but remembers whether the panel
 * would be open.
 */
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
      // An error in the host's callback must not prevent a capture from opening or closing.
    }
  }
  return {
    headless: true,
    open: () => change(true),
    close: () => change(false),
    isOpen: () => isOpen,
    getWindow: () => null,
    bringToFront: nothing,
    allowNextClose: nothing,
    setCloseGuard: nothing,
    requestSave: nothing,
    sendMicLevel: nothing,
    sendMicDevices: nothing,
    sendHint: nothing,
    sendTranscript: nothing,
    setListeningState: nothing,
    sendNotesProcessing: nothing,
    sendNotesResult: nothing,
    sendNotesError: nothing,
    sendLoadNote: nothing,
    sendTemplatePrefsUpdated: nothing,
    sendToPanel: nothing,
  };
}
