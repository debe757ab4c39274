export function installBadgeHandlers(): void {}
