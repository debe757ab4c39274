export function showMainWindow(_source = 'unknown'): void {}

export function ensureMainWindow(): boolean {
  return false;
}
