export function installPdfHandler(): void {}
