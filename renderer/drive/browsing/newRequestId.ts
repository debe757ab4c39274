/** Returns an ID for a request, by which responses to older requests are recognised and ignored. */
export const newRequestId = (): string => `${Date.now()}-${Math.random()}`;
