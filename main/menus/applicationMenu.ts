export function rebuildApplicationMenu(): void {}
