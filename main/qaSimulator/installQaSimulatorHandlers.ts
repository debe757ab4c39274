export function installQaSimulatorHandlers(): void {}
