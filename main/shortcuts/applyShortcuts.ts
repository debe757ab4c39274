export function applyShortcuts(_set: Record<string, string>): Record<string, string> {
  return {};
}
export function setScreenRecordingLive(_on: boolean): void {}
export function setShortcutsChangedListener(_fn: () => void): void {}
