/** Stands for the link or file that the desktop opens with the program. */
export const OPENED_ADDRESS = '%u';

/** Backslashes count twice: once for the text, once for the quotes within it. */
function quoted(part: string): string {
  // The desktop's own opener takes the program's name as it stands, quotes and all.
  if (part === OPENED_ADDRESS || /^[\w./:=@+,-]+$/.test(part)) return part;
  const inQuotes = part
    .replace(/["`$\\]/g, '\\$&')
    .replaceAll('\\', '\\\\')
    .replaceAll('%', '%%');
  return `"${inQuotes}"`;
}

const onOneLine = (text: string) => text.replace(/\s+/g, ' ').trim();

/** The file name of an application among the desktop's entries. */
export const entryId = (name: string): string => name.replace(/\W+/g, '-').toLowerCase();

/** What the desktop reads to start a program. */
export function desktopEntry(name: string, command: readonly string[], more: Record<string, string> = {}): string {
  const values = { Type: 'Application', Name: onOneLine(name), Exec: command.map(quoted).join(' '), ...more };
  const lines = Object.entries(values).map(([key, value]) => `${key}=${value}`);
  return ['[Desktop Entry]', ...lines, ''].join('\n');
}
