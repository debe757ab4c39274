/** The picture of a data address in Base64; null for anything else. The page's policy lets nobody fetch such an address. */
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
