import { statSync } from 'node:fs';
import { basename, dirname, isAbsolute, join } from 'node:path';
import type { BaseWindow, FileFilter, OpenDialogOptions, SaveDialogOptions } from 'electron';
import { app } from '../../app/app';

/** The options of a file dialog. They don't depend on the program that shows the dialog. */
export interface FileRequest {
  parent: BaseWindow | null;
  isSave: boolean;
  title: string;
  /** Text of the button that accepts the choice. Empty for the dialog's default text. */
  buttonLabel: string;
  /** The folder in which the dialog starts. The path is absolute, and the folder exists. */
  folder: string;
  /** The file name that the dialog suggests. Can be empty. */
  name: string;
  filters: FileFilter[];
  wantsFolders: boolean;
  isMultiple: boolean;
  showsHidden: boolean;
}

/**
 * Returns the chosen paths. Empty when the user cancelled. Null when this dialog can't be shown, so that another one is
 * tried.
 */
export type FileChooser = (request: FileRequest) => Promise<string[] | null>;

const isFolder = (path: string) => statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;

let lastFolder = '';

/** Remembers the folder of the chosen file. The next dialog starts there if no other folder is requested. */
export function rememberFolder(chosen: string): void {
  lastFolder = dirname(chosen);
}

function existingFolder(path: string): string {
  if (isFolder(path)) return path;
  const parent = dirname(path);
  return parent === path ? '/' : existingFolder(parent);
}

function start(defaultPath: string | undefined): Pick<FileRequest, 'folder' | 'name'> {
  const usual = existingFolder(lastFolder || app.getPath('documents'));
  if (!defaultPath) return { folder: usual, name: '' };
  const path = isAbsolute(defaultPath) ? defaultPath : join(usual, defaultPath);
  if (isFolder(path)) return { folder: path, name: '' };
  return { folder: existingFolder(dirname(path)), name: basename(path) };
}

export function openRequest(parent: BaseWindow | null, options: OpenDialogOptions): FileRequest {
  const properties = options.properties ?? [];
  const wantsFolders = properties.includes('openDirectory');
  const things = wantsFolders ? 'Folder' : 'File';
  return {
    parent,
    isSave: false,
    title: options.title || `Open ${things}`,
    buttonLabel: options.buttonLabel ?? '',
    ...start(options.defaultPath),
    filters: wantsFolders ? [] : (options.filters ?? []),
    wantsFolders,
    isMultiple: properties.includes('multiSelections'),
    showsHidden: properties.includes('showHiddenFiles'),
  };
}

export function saveRequest(parent: BaseWindow | null, options: SaveDialogOptions): FileRequest {
  return {
    parent,
    isSave: true,
    title: options.title || 'Save File',
    buttonLabel: options.buttonLabel ?? '',
    ...start(options.defaultPath),
    filters: options.filters ?? [],
    wantsFolders: false,
    isMultiple: false,
    showsHidden: options.properties?.includes('showHiddenFiles') ?? false,
  };
}

/**
 * Returns an extension without its dot or star, for example "png" for "*.png". An empty extension matches all files.
 */
export const plainExtension = (extension: string): string => extension.replace(/^\*?\.|^\*$/, '');

/** Returns a file name pattern that matches the extension in upper and lower case. */
export function filePattern(extension: string): string {
  const name = plainExtension(extension);
  const anyCase = name.replace(/\p{L}/gu, (letter) => `[${letter.toLowerCase()}${letter.toUpperCase()}]`);
  return name ? `*.${anyCase}` : '*';
}
