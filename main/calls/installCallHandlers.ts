export function installCallHandlers(): void {}
