// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what must not reach a file name
const FORBIDDEN = /[<>:"/\\|?*\u0000-\u001f\u007f]/g;

/** A file name that is safe on every desktop system, without any folder. */
export function safeFileName(value: unknown): string {
  const last = String(value ?? '')
    .split(/[/\\]/)
    .at(-1) as string;
  return last.replace(FORBIDDEN, '').replace(/[. ]+$/, '') || 'download';
}
