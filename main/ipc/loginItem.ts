/** Marks that the login-item default was applied once. */
export const firstRunMarker = {
  exists(): boolean {
    return true;
  },
  write(): void {},
};

export function applyLoginItem(_settings: { openAtLogin: boolean; firstRun: boolean }): void {}
export function writeSettingsForService(_text: string): void {}
