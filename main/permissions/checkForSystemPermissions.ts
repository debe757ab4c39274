export async function checkForSystemPermissions(): Promise<void> {}
