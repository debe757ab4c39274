export function installCrashAndLogHandlers(): void {}
