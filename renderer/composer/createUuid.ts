const PATTERN = 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx';

/** By which a message is known here and on the server, before the server has given it an id. */
export function createUuid(): string {
  const given = globalThis.crypto?.randomUUID?.();
  if (given) return given;
  return PATTERN.replace(/[xy]/g, (place) => {
    const random = Math.floor(Math.random() * 16);
    return (place === 'x' ? random : (random & 3) | 8).toString(16);
  });
}
