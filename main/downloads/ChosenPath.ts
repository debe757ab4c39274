import { existsSync } from 'node:fs';
import { join, parse } from 'node:path';

/** Times at which downloads were complete, keyed by the lower-case paths of their files. */
const savedAt = new Map<string, number>();

/** The path at which the user wants to save a download. */
export class ChosenPath {
  private readonly chosenAt = performance.now();
  /** The file that the user has agreed to replace. */
  private readonly replaced: string | null;

  constructor(public path: string) {
    this.replaced = existsSync(path) ? path : null;
  }

  /** True if the path has a file that the user has not agreed to replace, such as another download with the same name. */
  private isTaken(): boolean {
    const isNew = (savedAt.get(this.path.toLowerCase()) ?? 0) > this.chosenAt;
    return isNew || (this.path !== this.replaced && existsSync(this.path));
  }

  /** Called when the download is complete. If the path is taken by now, changes it to one such as "Plan (1).pdf". */
  avoidNewFile = (): string => {
    const { dir, name, ext } = parse(this.path);
    for (let count = 1; this.isTaken(); count++) this.path = join(dir, `${name} (${count})${ext}`);
    savedAt.set(this.path.toLowerCase(), performance.now());
    return this.path;
  };
}
