export function refreshUpdateHold(): void {}
export function isUpdateHeld(): boolean {
  return false;
}
export function isPageBusy(): boolean {
  return false;
}
