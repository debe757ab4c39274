export async function stopQaDashboard(): Promise<void> {}
