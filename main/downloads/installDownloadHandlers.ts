export function installDownloadHandlers(): void {}
