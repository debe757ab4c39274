export function refreshTrayMenu(): void {}
export function popUpTrayMenu(): void {}
