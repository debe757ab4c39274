export function startUpdater(): void {}
