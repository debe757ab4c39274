/** The desktop replaces this placeholder with the link or file to open. */
export const ADDRESS_PLACEHOLDER = '%u';

/**
 * Quotes an argument for a desktop entry. Backslashes must be escaped twice, once for the quotes and once for the file.
 */
function quoted(part: string): string {
  // Adds quotes only where they are needed, because `xdg-open` treats a quote as part of the program's name.
  if (part === ADDRESS_PLACEHOLDER || /^[\w./:=@+,-]+$/.test(part)) return part;
  const inQuotes = part
    .replace(/["`$\\]/g, '\\$&')
    .replaceAll('\\', '\\\\')
    .replaceAll('%', '%%');
  return `"${inQuotes}"`;
}

const onOneLine = (text: string) => text.replace(/\s+/g, ' ').trim();

export const entryId = (name: string): string => name.replace(/\W+/g, '-').toLowerCase();

/** Returns the content of a `.desktop` file, which describes how to start a program. */
export function desktopEntry(name: string, command: readonly string[], more: Record<string, string> = {}): string {
  const values = { Type: 'Application', Name: onOneLine(name), Exec: command.map(quoted).join(' '), ...more };
  const lines = Object.entries(values).map(([key, value]) => `${key}=${value}`);
  return ['[Desktop Entry]', ...lines, ''].join('\n');
}
