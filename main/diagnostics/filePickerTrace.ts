export function installFilePickerTraceHandler(): void {}
