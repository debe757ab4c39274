export function getMachineIdSyncInline(): string {
  return '';
}
export function queryWindowsMachineGuid(): string | null {
  return null;
}
export function isWindowsMixedArchInline(): boolean {
  return false;
}
export function installMachineIdHandler(): void {}
