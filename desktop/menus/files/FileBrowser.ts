import type { Dirent } from 'node:fs';
import { access, constants, mkdir, readdir, stat } from 'node:fs/promises';
import { homedir, userInfo } from 'node:os';
import { basename, dirname, extname, join, resolve } from 'node:path';
import { app } from '../../app/app';
import { type FileRequest, plainExtension } from './FileRequest';

export interface FolderEntry {
  name: string;
  isFolder: boolean;
  isHidden: boolean;
  size: number;
  changedAt: number;
}

export interface FolderView {
  path: string;
  parent: string;
  entries: FolderEntry[];
  /** The reason why the folder can't be shown. Empty when there is no problem. */
  problem: string;
}

/** What the dialog must do next: open another folder, finish, ask whether to replace a file, or show an error. */
export type Choice =
  | { kind: 'folder'; path: string }
  | { kind: 'done'; paths: string[] }
  | { kind: 'replace'; path: string; name: string }
  | { kind: 'problem'; text: string };

export interface Place {
  name: string;
  path: string;
}

const problems: Record<string, string> = {
  EACCES: 'You do not have permission to open this folder.',
  EPERM: 'You do not have permission to open this folder.',
  ENOENT: 'This folder does not exist.',
};

const problemOf = (error: unknown) =>
  problems[(error as NodeJS.ErrnoException).code ?? ''] ?? 'This folder cannot be read.';

const canWrite = (path: string) =>
  access(path, constants.W_OK).then(
    () => true,
    () => false,
  );

const byName = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' }).compare;

async function entryOf(folder: string, found: Dirent): Promise<FolderEntry> {
  const { name } = found;
  // A symbolic link is listed like its target, which can be a folder. A broken link is listed as a file.
  const facts = await stat(join(folder, name)).catch(() => null);
  return {
    name,
    isFolder: facts?.isDirectory() ?? false,
    isHidden: name.startsWith('.'),
    size: facts?.size ?? 0,
    changedAt: facts?.mtimeMs ?? 0,
  };
}

/** Reads and creates folders for our own file dialog, which runs in a page. */
export class FileBrowser {
  constructor(private readonly request: FileRequest) {}

  /** Returns the content of a folder: first its subfolders, then its files, each sorted by name. */
  async read(path: string): Promise<FolderView> {
    const view = { path, parent: dirname(path), entries: [], problem: '' };
    try {
      const found = await readdir(path, { withFileTypes: true });
      const entries = await Promise.all(found.map((each) => entryOf(path, each)));
      const wanted = this.request.wantsFolders ? entries.filter(({ isFolder }) => isFolder) : entries;
      wanted.sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || byName(a.name, b.name));
      return { ...view, entries: wanted };
    } catch (error) {
      return { ...view, problem: problemOf(error) };
    }
  }

  /** Returns the folders for the sidebar: the user's own folders, external drives and the root folder. */
  async places(): Promise<Place[]> {
    const names = ['desktop', 'documents', 'downloads', 'music', 'pictures', 'videos'] as const;
    const own = names.map((name) => app.getPath(name)).filter((path) => path !== homedir());
    const media = await Promise.all(
      ['/media', '/run/media'].map(async (root) => {
        const folder = join(root, userInfo().username);
        return (await readdir(folder).catch(() => [])).map((name) => join(folder, name));
      }),
    );
    const places = [...own, ...media.flat()].map((path) => ({ name: basename(path), path }));
    const exist = await Promise.all(
      places.map(({ path }) =>
        stat(path).then(
          (facts) => facts.isDirectory(),
          () => false,
        ),
      ),
    );
    return [
      { name: 'Home', path: homedir() },
      ...places.filter((_place, index) => exist[index]),
      { name: 'Computer', path: '/' },
    ];
  }

  async createFolder(folder: string, name: string): Promise<Choice> {
    const path = join(folder, name);
    if (!name.trim() || dirname(path) !== folder) return { kind: 'problem', text: 'This is not a valid folder name.' };
    try {
      await mkdir(path);
      return { kind: 'folder', path };
    } catch (error) {
      const isTaken = (error as NodeJS.ErrnoException).code === 'EEXIST';
      return { kind: 'problem', text: isTaken ? `“${name}” already exists.` : 'The folder could not be created here.' };
    }
  }

  /**
   * Handles the user's choice. `names` were selected or typed, and can also be full paths. If there are none, a dialog
   * for folders returns the current folder.
   */
  async choose(folder: string, names: string[], filterIndex: number): Promise<Choice> {
    const paths = names.map((name) => resolve(folder, name.replace(/^~(?=\/|$)/, homedir())));
    const [first] = paths;
    if (first === undefined) {
      if (this.request.wantsFolders) return { kind: 'done', paths: [folder] };
      return { kind: 'problem', text: this.request.isSave ? 'Enter a name.' : 'Choose a file.' };
    }
    const facts = await Promise.all(paths.map((path) => stat(path).catch(() => null)));
    const isFolder = facts[0]?.isDirectory() ?? false;
    if (this.request.isSave) return isFolder ? { kind: 'folder', path: first } : this.save(first, filterIndex);
    const missing = facts.indexOf(null);
    if (missing >= 0) return { kind: 'problem', text: `“${names[missing]}” does not exist.` };
    if (this.request.wantsFolders) {
      const isEveryFolder = facts.every((each) => each?.isDirectory());
      return isEveryFolder ? { kind: 'done', paths } : { kind: 'problem', text: 'Choose a folder.' };
    }
    const files = paths.filter((_path, index) => !facts[index]?.isDirectory());
    return files.length > 0 ? { kind: 'done', paths: files } : { kind: 'folder', path: first };
  }

  private async save(typed: string, filterIndex: number): Promise<Choice> {
    const extension = plainExtension(this.request.filters[filterIndex]?.extensions[0] ?? '');
    const path = extname(typed) || !extension ? typed : `${typed}.${extension}`;
    const folder = await stat(dirname(path)).catch(() => null);
    if (!folder?.isDirectory()) return { kind: 'problem', text: 'This folder does not exist.' };
    const existing = await stat(path).catch(() => null);
    if (!(await canWrite(existing ? path : dirname(path)))) {
      return {
        kind: 'problem',
        text: existing ? 'This file cannot be replaced.' : 'You do not have permission to save in this folder.',
      };
    }
    return existing ? { kind: 'replace', path, name: basename(path) } : { kind: 'done', paths: [path] };
  }
}
