import { mkdirSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';

const home = () => homedir();
const configHome = () => process.env.XDG_CONFIG_HOME || join(home(), '.config');

/** The person's folders as their desktop names them, in any language. */
function userFolder(name: string, fallback: string): string {
  try {
    const settings = readFileSync(join(configHome(), 'user-dirs.dirs'), 'utf8');
    const entry = new RegExp(`^XDG_${name}_DIR="(.+)"`, 'm').exec(settings)?.[1];
    if (entry) return entry.replace('$HOME', home());
  } catch {
    // A machine without a desktop has no such file.
  }
  return join(home(), fallback);
}

const folders: Record<string, () => string> = {
  home,
  appData: configHome,
  temp: tmpdir,
  exe: () => process.execPath,
  module: () => process.execPath,
  desktop: () => userFolder('DESKTOP', 'Desktop'),
  documents: () => userFolder('DOCUMENTS', 'Documents'),
  downloads: () => userFolder('DOWNLOAD', 'Downloads'),
  music: () => userFolder('MUSIC', 'Music'),
  pictures: () => userFolder('PICTURES', 'Pictures'),
  videos: () => userFolder('VIDEOS', 'Videos'),
};

/** The folders of one application; those of its own follow its user-data folder unless they were set. */
export class ApplicationPaths {
  private readonly chosen = new Map<string, string>();

  constructor(private readonly applicationName: () => string) {}

  get(name: string): string {
    const chosen = this.chosen.get(name);
    if (chosen) return chosen;
    if (name === 'userData') return this.own(join(configHome(), this.applicationName()));
    if (name === 'sessionData') return this.get('userData');
    if (name === 'logs') return this.own(join(this.get('userData'), 'logs'));
    if (name === 'crashDumps') return join(this.get('userData'), 'Crashpad');
    const folder = folders[name];
    if (!folder) throw new Error(`Failed to get '${name}' path`);
    return folder();
  }

  set(name: string, path: string): void {
    this.chosen.set(name, this.own(path));
  }

  /** Nobody else on the machine has business in there. */
  private own(path: string): string {
    mkdirSync(path, { recursive: true, mode: 0o700 });
    return path;
  }
}
