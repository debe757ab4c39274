export function installNotificationHandlers(): void {}
export function removeDesktopNotificationHandler(): void {}
