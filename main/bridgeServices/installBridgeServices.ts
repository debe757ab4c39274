export function installBridgeServices(): void {}
