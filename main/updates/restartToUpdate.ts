export function restartToUpdate(): boolean {
  return false;
}
export function markPlainRelaunch(_on: boolean): void {}
