export function isCallWindowOpen(): boolean {
  return false;
}
export function setCallStateListener(_fn: () => void): void {}
