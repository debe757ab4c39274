export function unregisterAllShortcuts(): void {}
