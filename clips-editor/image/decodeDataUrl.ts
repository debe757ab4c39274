/** Decodes in the background, so that a large image doesn't block the page. */
export function decodeDataUrl(dataUrl: string): Promise<ImageBitmap> {
  const comma = dataUrl.indexOf(',');
  const [type = ''] = dataUrl.slice('data:'.length, comma).split(';');
  const letters = atob(dataUrl.slice(comma + 1));
  const bytes = new Uint8Array(letters.length);
  for (let at = 0; at < bytes.length; at++) bytes[at] = letters.charCodeAt(at);
  return createImageBitmap(new Blob([bytes], { type }));
}
