export function relaunchApp(): void {}
