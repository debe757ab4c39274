export function installMainIpcHandlers(): void {}
