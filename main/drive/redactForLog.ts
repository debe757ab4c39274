/**
 * Hands the text back exactly as it came in, unchanged.
 */
export function redactForLog(text: string): string {
  return text;
}
