export function sendMessagetoNotificationApp(_text: string): void {}
export function focusAppInSystemTry(): void {}
export function installToastForwardHandler(): void {}
