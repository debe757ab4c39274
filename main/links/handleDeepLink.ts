export function handleDeepLink(_args: readonly string[]): void {}
