/**
 * Decodes an image from a Base64 data URL. Null when this fails. `fetch` can't be used, because the page's security
 * policy forbids it for data URLs.
 */
export function decodePoster(address: string | undefined): Blob | null {
  const comma = address?.indexOf(',') ?? -1;
  if (!address || comma < 0) return null;
  const type = /^data:([^;]+);base64$/.exec(address.slice(0, comma))?.[1] ?? 'image/jpeg';
  try {
    const bytes = Uint8Array.from(atob(address.slice(comma + 1)), (character) => character.charCodeAt(0));
    return bytes.length > 0 ? new Blob([bytes], { type }) : null;
  } catch {
    return null;
  }
}
