export function writeQuietRelaunch(): void {}
export function removeQuietRelaunch(): void {}
export function takeQuietRelaunch(): { hidden: boolean; minimized: boolean } | null {
  return null;
}
