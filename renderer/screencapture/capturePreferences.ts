/** Keys in `localStorage`. The values are read at each use, so that changes take effect at once. */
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
    // If storage is full or blocked, the previous setting stays in effect.
  }
}
