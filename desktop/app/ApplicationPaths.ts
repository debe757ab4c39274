import { mkdirSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { isAbsolute, join } from 'node:path';

const configHome = () => process.env.XDG_CONFIG_HOME || join(homedir(), '.config');

/**
 * Returns the path of one of the user's folders, such as Downloads. The folder's name depends on the user's language.
 */
function userFolder(name: string, fallback: string): string {
  try {
    const settings = readFileSync(join(configHome(), 'user-dirs.dirs'), 'utf8');
    const entry = new RegExp(`^XDG_${name}_DIR="(.+)"`, 'm').exec(settings)?.[1];
    if (entry) return entry.replace('$HOME', homedir());
  } catch {
    // The file with the folder names is missing on machines without a desktop environment. The folder's English name is
    // used then.
  }
  return join(homedir(), fallback);
}

/** The paths for `app.getPath`. The logs and other data of the app are inside its `userData` folder. */
export class ApplicationPaths {
  private readonly chosen = new Map<string, string>();
  private readonly made = new Set<string>();
  private readonly usual: Record<string, () => string>;

  constructor(applicationName: () => string) {
    this.usual = {
      home: homedir,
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
      userData: () => this.own(join(this.get('appData'), applicationName())),
      sessionData: () => this.get('userData'),
      logs: () => this.own(join(this.get('userData'), 'logs')),
      crashDumps: () => join(this.get('userData'), 'Crashpad'),
    };
  }

  get(name: string): string {
    const path = this.chosen.get(name) ?? (Object.hasOwn(this.usual, name) ? this.usual[name]?.() : undefined);
    if (!path) throw new Error(`Failed to get '${name}' path`);
    return path;
  }

  set(name: string, path: string): void {
    if (!isAbsolute(path)) throw new Error('Path must be absolute');
    if (!Object.hasOwn(this.usual, name)) throw new Error(`Failed to set '${name}' path`);
    this.chosen.set(name, this.own(path));
  }

  /** Creates a folder that other users of the machine can't open. */
  private own(path: string): string {
    if (!this.made.has(path)) mkdirSync(path, { recursive: true, mode: 0o700 });
    this.made.add(path);
    return path;
  }
}
