/** Returns an ID for a request. Only the response to the latest request counts. */
export const newRequestId = (): string => `${Date.now()}-${Math.random()}`;
