export function installShortcutHandlers(): void {}
