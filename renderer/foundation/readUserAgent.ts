interface NamedVersion {
  name: string;
  version: string;
}

/** Browsers also name the ones that they want to be taken for, so the first match counts. */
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

/** The browser and the system that a user agent text tells of; empty texts for what it doesn't. */
export const readUserAgent = (text: string): { browser: NamedVersion; os: NamedVersion } => ({
  browser: firstMatch(text, browsers),
  os: firstMatch(text, systems),
});
