export function installSsoHandlers(): void {}
