interface NamedVersion {
  name: string;
  version: string;
}

/**
 * Sorted by priority, because user agents also name other browsers. For example, Edge's contains "Chrome" and "Safari".
 */
const browsers: ReadonlyArray<readonly [string, RegExp]> = [
  ['Edge', /Edg(?:A|iOS)?\/([\d.]+)/],
  ['Opera', /OPR\/([\d.]+)/],
  ['Firefox', /(?:Firefox|FxiOS)\/([\d.]+)/],
  ['Chrome', /(?:Chrome|CriOS)\/([\d.]+)/],
  ['Safari', /Version\/([\d.]+).* Safari/],
];
const systems: ReadonlyArray<readonly [string, RegExp]> = [
  ['Windows', /Windows NT ([\d.]+)/],
  ['iOS', /(?:iPhone|iPad).* OS ([\d_]+)/],
  ['macOS', /Mac OS X ([\d_.]+)/],
  ['Android', /Android ([\d.]+)/],
  ['Chrome OS', /CrOS \S+ ([\d.]+)/],
  ['Linux', /Linux()/],
];

function firstMatch(text: string, table: typeof browsers): NamedVersion {
  for (const [name, pattern] of table) {
    const version = pattern.exec(text)?.[1];
    if (version !== undefined) return { name, version: version.replaceAll('_', '.') };
  }
  return { name: '', version: '' };
}

/** Reads the browser and the operating system from a user agent. Unknown values are empty. */
export const readUserAgent = (text: string): { browser: NamedVersion; os: NamedVersion } => ({
  browser: firstMatch(text, browsers),
  os: firstMatch(text, systems),
});
