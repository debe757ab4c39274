const PATTERN = 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx';

/** Creates a random ID, for example for a message that the server doesn't know yet. */
export function createUuid(): string {
  const given = globalThis.crypto?.randomUUID?.();
  if (given) return given;
  return PATTERN.replace(/[xy]/g, (place) => {
    const random = Math.floor(Math.random() * 16);
    return (place === 'x' ? random : (random & 3) | 8).toString(16);
  });
}
