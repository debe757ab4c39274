import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { replaceFileSync } from '../../common/host/replaceFile';
import { ADDRESS_PLACEHOLDER, desktopEntry, entryId } from './desktopEntry';

const readText = (file: string): string | null => {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return null;
  }
};

/** Makes the app the default program for links of one scheme, by adding a desktop entry. */
export class LinkHandler {
  private readonly entryName: string;
  private readonly mimeType: string;

  constructor(
    private readonly configHome: string,
    private readonly application: string,
    scheme: string,
  ) {
    this.entryName = `${entryId(application)}-${entryId(scheme)}.desktop`;
    this.mimeType = `x-scheme-handler/${scheme.toLowerCase()}`;
  }

  private get entryFolder(): string {
    return join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'applications');
  }

  /**
   * True when the app is the default program for links of this scheme. Reads the settings file instead of running
   * `xdg-mime`, which would slow down every start.
   */
  get isChosen(): boolean {
    const choices = readText(join(this.configHome, 'mimeapps.list'))?.split(/^\[/m) ?? [];
    const defaults = choices.find((section) => section.startsWith('Default Applications]')) ?? '';
    const choice = defaults.split('\n').find((line) => line.startsWith(`${this.mimeType}=`));
    return choice?.slice(this.mimeType.length + 1).split(';')[0] === this.entryName && this.entry !== null;
  }

  private get entry(): string | null {
    return readText(join(this.entryFolder, this.entryName));
  }

  choose(command: readonly string[]): boolean {
    const wanted = desktopEntry(this.application, [...command, ADDRESS_PLACEHOLDER], {
      NoDisplay: 'true',
      MimeType: `${this.mimeType};`,
    });
    try {
      if (this.entry !== wanted) replaceFileSync(join(this.entryFolder, this.entryName), wanted);
      if (!this.isChosen) {
        execFileSync('xdg-mime', ['default', this.entryName, this.mimeType], { stdio: 'ignore', timeout: 3000 });
      }
    } catch {
      // This can fail, for example because `xdg-mime` is missing. The app then doesn't become the default program.
    }
    return this.isChosen;
  }
}
