export function startCrashReporter(_url: string): void {}
