/*
 * Moves a file or folder to the user's trash. The info record is created first, as it reserves the
 * name under which the content is then stored; if the move fails, the record is removed and the
 * error passed on.
 */
import { cp, mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join, resolve } from 'node:path';

/** Returns the local time without a time zone, as the trash format requires. */
function localTime(now: Date): string {
  // `toISOString` prints UTC, so the time is shifted first. At UTC+2 the offset is -120, and 12:00
  // UTC becomes 14:00.
  return new Date(now.getTime() - now.getTimezoneOffset() * 60_000).toISOString().slice(0, 19);
}

/**
 * Reserves a unique name in the trash by creating its `.trashinfo` file. If the name is already taken, tries the next
 * one.
 */
async function takeName(records: string, path: string): Promise<string> {
  const record = `[Trash Info]\nPath=${path.split('/').map(encodeURIComponent).join('/')}\nDeletionDate=${localTime(new Date())}\n`;
  for (let number = 1; ; number++) {
    const name = number === 1 ? basename(path) : `${basename(path)}.${number}`;
    try {
      // With `wx`, checking and creating are one step, so two processes can't take the same name.
      await writeFile(join(records, `${name}.trashinfo`), record, { flag: 'wx', mode: 0o600 });
      return name;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}

async function move(from: string, to: string): Promise<void> {
  try {
    await rename(from, to);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error;
    // A rename can't cross file systems. The original is deleted only after the copy is complete.
    await cp(from, to, { recursive: true, preserveTimestamps: true, verbatimSymlinks: true });
    await rm(from, { recursive: true });
  }
}

export async function moveToTrash(path: string): Promise<void> {
  const trash = join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'Trash');
  const [files, records] = [join(trash, 'files'), join(trash, 'info')];
  await mkdir(files, { recursive: true, mode: 0o700 });
  await mkdir(records, { recursive: true, mode: 0o700 });
  const full = resolve(path);
  const name = await takeName(records, full);
  try {
    await move(full, join(files, name));
  } catch (error) {
    await rm(join(records, `${name}.trashinfo`), { force: true });
    throw error;
  }
}
