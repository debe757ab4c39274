import { spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { type FileChooser, type FileRequest, filePattern, plainExtension } from './FileRequest';

function isInstalled(program: string): boolean {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, program), constants.X_OK);
      return folder !== '';
    } catch {
      return false;
    }
  });
}

function zenity(request: FileRequest): string[] {
  const { isSave, title, folder, name, wantsFolders, isMultiple, filters } = request;
  return [
    '--file-selection',
    `--title=${title}`,
    // With a slash at the end, `zenity` treats the path as a folder.
    `--filename=${join(folder, name || '/')}`,
    ...(isSave ? ['--save', '--confirm-overwrite'] : []),
    ...(wantsFolders ? ['--directory'] : []),
    ...(isMultiple ? ['--multiple', '--separator=\n'] : []),
    ...filters.map(
      (filter) => `--file-filter=${filter.name.replaceAll('|', ' ')} | ${filter.extensions.map(filePattern).join(' ')}`,
    ),
  ];
}

function kdialog(request: FileRequest): string[] {
  const { isSave, title, folder, name, wantsFolders, isMultiple, filters } = request;
  const patterns = filters.map(({ name: label, extensions }) => {
    const shown = extensions.map(plainExtension).map((extension) => (extension ? `*.${extension}` : '*'));
    return `${label.replace(/[()|\n]/g, ' ')} (${shown.join(' ')})`;
  });
  return [
    `--title=${title}`,
    ...(isMultiple ? ['--multiple', '--separate-output'] : []),
    wantsFolders ? '--getexistingdirectory' : isSave ? '--getsavefilename' : '--getopenfilename',
    '--',
    join(folder, name),
    ...(patterns.length > 0 ? [patterns.join('\n')] : []),
  ];
}

/**
 * Returns the dialog program that fits the user's desktop, with its arguments. Null when no such program is installed.
 */
function commandFor(request: FileRequest): [program: string, words: string[]] | null {
  const isKde = /kde/i.test(process.env.XDG_CURRENT_DESKTOP ?? '');
  // `kdialog` can't choose several folders at once.
  const canKdialog = !(request.wantsFolders && request.isMultiple) && isInstalled('kdialog');
  const canZenity = isInstalled('zenity');
  if (canKdialog && (isKde || !canZenity)) return ['kdialog', kdialog(request)];
  return canZenity ? ['zenity', zenity(request)] : null;
}

const CANCELLED = 1;

function readAnswer(code: number | null, output: string): string[] | null {
  if (code !== 0) return code === CANCELLED ? [] : null;
  const text = output.replace(/\n$/, '');
  // Each path is on its own line, but a file name can contain line breaks too. So only a line break before a slash
  // separates two paths.
  return text ? text.split(/\n(?=\/)/) : [];
}

export const chooseProgramFiles: FileChooser = async (request) => {
  const command = commandFor(request);
  if (!command) return null;
  const dialog = spawn(...command, { stdio: ['ignore', 'pipe', 'ignore'] });
  const pieces: Buffer[] = [];
  dialog.stdout.on('data', (piece) => pieces.push(piece));
  return new Promise((resolve) => {
    dialog.on('error', () => resolve(null));
    dialog.on('close', (code) => resolve(readAnswer(code, Buffer.concat(pieces).toString())));
  });
};
