/** Read afresh at each use, so a change holds at once. */
const capturePreferenceKeys = {
  copyToClipboard: 'capture-copy-to-clipboard',
  copyLinkEarly: 'capture-copy-link-early',
  nativeCapture: 'capture-use-native-capture',
} as const;

export type CapturePreference = keyof typeof capturePreferenceKeys;

function read(name: CapturePreference): string | null {
  try {
    return localStorage.getItem(capturePreferenceKeys[name]);
  } catch {
    return null;
  }
}

export const copyCaptureToClipboardEnabled = (): boolean => (read('copyToClipboard') ?? 'true') === 'true';
export const copyLinkEarlyEnabled = (): boolean => read('copyLinkEarly') !== 'false';
export const nativeCaptureEnabled = (): boolean => read('nativeCapture') === 'true';

export function saveCapturePreference(name: CapturePreference, isOn: boolean): void {
  try {
    localStorage.setItem(capturePreferenceKeys[name], String(isOn));
  } catch {
    // Storage that is full or blocked costs no more than the next start's memory of it.
  }
}
