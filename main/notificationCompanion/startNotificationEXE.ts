export function startNotificationEXE(): void {}
