import { statSync } from 'node:fs';
import { basename, dirname, isAbsolute, join } from 'node:path';
import type { BaseWindow, FileFilter, OpenDialogOptions, SaveDialogOptions } from 'electron';
import { app } from '../../app/app';

/** What a file dialog is asked for, whichever program shows it. */
export interface FileRequest {
  parent: BaseWindow | null;
  isSave: boolean;
  title: string;
  /** Nothing for the dialog's own word. */
  buttonLabel: string;
  /** Where it begins: an absolute folder that exists. */
  folder: string;
  /** The suggested name, or nothing. */
  name: string;
  filters: FileFilter[];
  wantsFolders: boolean;
  isMultiple: boolean;
  showsHidden: boolean;
}

/** The chosen paths, none when the person cancelled; null when this way of asking is not available. */
export type FileChooser = (request: FileRequest) => Promise<string[] | null>;

const isFolder = (path: string) => statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;

let lastFolder = '';

/** A dialog without a path of its own begins where the last one ended. */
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

/** An extension without dot or star; nothing for every file. */
export const plainExtension = (extension: string): string => extension.replace(/^\*?\.|^\*$/, '');

/** Matches an extension in any letter case. */
export function filePattern(extension: string): string {
  const name = plainExtension(extension);
  const anyCase = name.replace(/\p{L}/gu, (letter) => `[${letter.toLowerCase()}${letter.toUpperCase()}]`);
  return name ? `*.${anyCase}` : '*';
}
