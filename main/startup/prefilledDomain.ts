export async function readPrefilledDomain(): Promise<void> {}
/** Sends the prefilled domain to the main page when there is one. */
export function sendPrefilledDomain(): void {}
